/** What a slow phone gets done between two frames, in milliseconds. */
const gap = 8

/**
 * Runs what can wait in a moment when the screen doesn't need the phone, at the latest after half a
 * second. The rest of a frame that is nearly over doesn't count as one.
 */
export function whenIdle(work: () => void): void {
  // Not every phone knows its idle moments.
  if (!('requestIdleCallback' in globalThis)) {
    setTimeout(work, 100)
    return
  }
  const latest = performance.now() + 500
  const waitForIdle = () =>
    requestIdleCallback(
      (moment) => {
        if (moment.timeRemaining() >= gap || performance.now() >= latest) work()
        else waitForIdle()
      },
      { timeout: Math.max(1, latest - performance.now()) },
    )
  waitForIdle()
}
