import type { CloseGuard } from './modal'

/**
 * The guard of a window whose words are kept in a draft: whoever leaves it is asked before they are given
 * up. A push or a link asks nothing and costs nothing. `close` runs when the window may go.
 */
export function lossGuard(
  isChanged: () => boolean,
  mayLose: () => Promise<boolean>,
  close: () => unknown,
): CloseGuard {
  let isAsking = false
  let isGivenUp = false
  async function leave() {
    if (isAsking) return
    isAsking = true
    isGivenUp = await mayLose()
    isAsking = false
    if (isGivenUp) void close()
  }
  return ({ isLedAway }) => {
    if (isLedAway || isGivenUp || !isChanged()) return true
    void leave()
    return false
  }
}
