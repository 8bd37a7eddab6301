import type { CloseGuard } from './modal'

/**
 * The guard of a window whose words are kept in a draft: whoever leaves it is asked before they are given
 * up. A push or a link asks nothing and costs nothing. `close` runs when the window may go. `isLeaving`
 * tells whether somebody who is being asked leaves.
 */
export function lossGuard(
  isChanged: () => boolean,
  mayLose: () => Promise<boolean>,
  close: () => unknown,
): { mayClose: CloseGuard; isLeaving: () => Promise<boolean> } {
  let asking: Promise<boolean> | undefined
  let isGivenUp = false
  async function leave() {
    if (asking) return
    asking = mayLose()
    isGivenUp = await asking
    asking = undefined
    if (isGivenUp) void close()
  }
  const mayClose: CloseGuard = ({ isLedAway }) => {
    if (isLedAway || isGivenUp || !isChanged()) return true
    void leave()
    return false
  }
  return { mayClose, isLeaving: async () => (await asking) === true }
}
