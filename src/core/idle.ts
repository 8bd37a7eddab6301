/** Runs what can wait in a moment when the screen doesn't need the phone, at the latest after half a second. */
export function whenIdle(work: () => void): void {
  // Not every phone knows its idle moments.
  if ('requestIdleCallback' in globalThis) requestIdleCallback(work, { timeout: 500 })
  else setTimeout(work, 100)
}
