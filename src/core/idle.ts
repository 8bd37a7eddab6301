/** The shortest idle time that counts, in milliseconds: browsers also report the rest of a frame. */
const gap = 8

/** Runs `work` when the browser is idle, at the latest after half a second. */
export function whenIdle(work: () => void): void {
  // Safari has no `requestIdleCallback`.
  if (!('requestIdleCallback' in globalThis)) {
    setTimeout(work, 100)
    return
  }
  const latest = performance.now() + 500
  const waitForIdle = () =>
    requestIdleCallback(
      (deadline) => {
        if (deadline.timeRemaining() >= gap || performance.now() >= latest) work()
        else waitForIdle()
      },
      { timeout: Math.max(1, latest - performance.now()) },
    )
  waitForIdle()
}
