import { coalesce } from './serial-queue'

/**
 * Runs the first call at once. All calls until the load and `ms` milliseconds are over lead to one more load.
 */
export function throttle(load: () => Promise<unknown>, ms: number): () => void {
  const run = coalesce(() =>
    Promise.allSettled([load(), new Promise((rested) => setTimeout(rested, ms))]),
  )
  return () => void run()
}
