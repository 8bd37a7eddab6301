/** Runs tasks one after the other, also after a failure, so that an older write never arrives last. */
export function serialQueue() {
  let last: Promise<unknown> = Promise.resolve()
  return <Result>(run: () => Promise<Result>): Promise<Result> => {
    const current = last.then(run, run)
    last = current.catch(() => {})
    return current
  }
}

/**
 * One run at a time. Calls during a run share one more run after it, which includes what they changed.
 */
export function coalesce<Result>(run: () => Promise<Result>): () => Promise<Result> {
  let current: Promise<Result> | undefined
  let next: Promise<Result> | undefined

  function start(): Promise<Result> {
    next = undefined
    const started = (current = run())
    const end = () => void (current === started && (current = undefined))
    started.then(end, end)
    return started
  }
  return () => next ?? (current ? (next = current.then(start, start)) : start())
}
