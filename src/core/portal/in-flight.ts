/**
 * Numbers requests. An answer requested before a local change may be stale and must not overwrite it.
 */
const inFlight = new Set<number>()
let count = 0

/** An answer may be used a moment after it came, once no finger is on the screen. */
const grace = 1000

/** Call when a request starts; call the returned function when it ends. */
export function trackRequest(): () => void {
  count += 1
  const number = count
  inFlight.add(number)
  running += 1
  return () => {
    running -= 1
    setTimeout(() => inFlight.delete(number), grace)
  }
}

let running = 0
export const isAnyRunning = () => running > 0

/** The returned function tells whether an answer requested before now may still come. */
export function olderAnswers(): () => boolean {
  const last = count
  return () => [...inFlight].some((number) => number <= last)
}
