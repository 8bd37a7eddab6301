/**
 * Throttle for loads that somebody else causes: the first call runs at once, those that come before
 * `ms` milliseconds and the load itself are over are answered by one more. Steady calls are heard, too.
 */
export function throttle(load: () => Promise<unknown>, ms: number): () => void {
  let isBusy = false
  let isWanted = false

  async function run() {
    isBusy = true
    while (isWanted) {
      isWanted = false
      // oxlint-disable-next-line no-await-in-loop -- that is what it is for
      await Promise.allSettled([load(), new Promise((rested) => setTimeout(rested, ms))])
    }
    isBusy = false
  }
  return () => {
    isWanted = true
    if (!isBusy) void run()
  }
}
