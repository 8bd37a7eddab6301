import { coalesce } from './serial-queue'

/**
 * Throttle for loads that somebody else causes: the first call runs at once, those that come before
 * `ms` milliseconds and the load itself are over are answered by one more. Steady calls are heard, too.
 */
export function throttle(load: () => Promise<unknown>, ms: number): () => void {
  const run = coalesce(() =>
    Promise.allSettled([load(), new Promise((rested) => setTimeout(rested, ms))]),
  )
  return () => void run()
}
