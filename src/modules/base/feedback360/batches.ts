/**
 * One call at a time for each key, so that no earlier one overtakes a later one. What is asked for
 * while a call is under way goes out together in the next.
 */
export function inBatches<Part, Answer>(call: (key: string, parts: Part[]) => Promise<Answer>) {
  const running = new Map<string, Promise<Answer>>()
  const next = new Map<string, { parts: Part[]; answer: Promise<Answer> }>()

  function run(key: string, parts: Part[]): Promise<Answer> {
    const answer = call(key, parts)
    running.set(key, answer)
    const end = () => {
      if (running.get(key) === answer) running.delete(key)
    }
    answer.then(end, end)
    return answer
  }

  return (key: string, part: Part): Promise<Answer> => {
    const current = running.get(key)
    if (!current) return run(key, [part])
    const batch = next.get(key)
    if (batch) {
      batch.parts.push(part)
      return batch.answer
    }
    const parts = [part]
    const start = () => {
      next.delete(key)
      return run(key, parts)
    }
    const answer = current.then(start, start)
    next.set(key, { parts, answer })
    return answer
  }
}
