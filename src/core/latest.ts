/**
 * Drops stale answers, as to an older filter or search text: call `start()` before a load; the function that
 * it returns tells whether the load is still the newest.
 */
export function latest() {
  let newest = 0
  let isOver = false
  return {
    start(): () => boolean {
      const current = ++newest
      return () => current === newest && !isOver
    },
    /** Makes all running loads stale. */
    drop(): void {
      newest += 1
    },
    /** Makes later loads stale, too: their page was left. */
    end(): void {
      isOver = true
    },
  }
}
