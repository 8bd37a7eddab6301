/**
 * Which requests are on their way, by their number. Whoever has changed something on the phone can
 * tell answers that may still show the former state: those asked for before the change.
 */
const inFlight = new Set<number>()
let count = 0

/** An answer is often read some time after it came: a finger may have to be lifted first. */
const grace = 1000

/** Begins a request; the function returned ends it. */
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

/** Gives the question whether an answer asked for before now may still come. */
export function olderAnswers(): () => boolean {
  const last = count
  return () => [...inFlight].some((number) => number <= last)
}
