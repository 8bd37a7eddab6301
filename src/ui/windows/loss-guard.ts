import type { CloseGuard } from './modal'

/**
 * The question whether unsaved changes may be lost, for pages (`useLeaveQuestion`) and windows (`lossGuard`).
 */
export function lossQuestion(ask: () => Promise<boolean>) {
  let asking: Promise<boolean> | undefined
  return {
    async mayLeave(): Promise<boolean> {
      // A second link or push closes the question about the first one: ask again.
      if (await asking) return true
      asking = ask()
      const leaves = await asking
      asking = undefined
      return leaves
    },
    /** Waits for an open question and tells whether the user leaves. */
    isLeaving: async () => (await asking) === true,
  }
}

/**
 * The guard of a window whose form is kept as a draft. Closing it with changes asks `ask` first, then runs
 * `close`. A link or a push closes it without a question: the draft stays.
 */
export function lossGuard(
  isChanged: () => boolean,
  ask: () => Promise<boolean>,
  close: () => unknown,
) {
  const { mayLeave, isLeaving } = lossQuestion(ask)
  let isConfirmed = false
  const mayClose: CloseGuard = ({ isNavigation }) => {
    if (isNavigation || isConfirmed || !isChanged()) return true
    void mayLeave().then((leaves) => {
      isConfirmed = leaves
      if (leaves) void close()
    })
    return false
  }
  return { mayClose, isLeaving }
}
