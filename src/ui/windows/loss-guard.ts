/**
 * The guard of a window in which one writes: whichever way it is left, what would be lost is asked about
 * first. `close` runs when it may go.
 */
export function lossGuard(
  isChanged: () => boolean,
  mayLose: () => Promise<boolean>,
  close: () => unknown,
): () => boolean {
  let isAsking = false
  let isGivenUp = false
  async function leave() {
    if (isAsking) return
    isAsking = true
    isGivenUp = await mayLose()
    isAsking = false
    if (isGivenUp) void close()
  }
  return () => {
    if (isGivenUp || !isChanged()) return true
    void leave()
    return false
  }
}
