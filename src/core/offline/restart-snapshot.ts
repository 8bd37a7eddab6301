import { accountKey } from '@/core/session/account-key'
import { isPageOver, snapshots } from '@/core/store/persistence'

/**
 * What a store begins with after a restart: cheap phones end the app when the camera opens, and whoever
 * stands in a basement then goes on without a network. Other than what is persisted it is read with its store
 * alone, so that home doesn't wait for it. `state` gives what is worth keeping, the last things only.
 */
export function restartSnapshot<State>(name: string, state: () => State): () => Partial<State> {
  function keep() {
    const owner = accountKey()
    if (owner && !isPageOver()) snapshots.put(name, { owner, state: state() })
  }
  addEventListener('pagehide', keep)
  document.addEventListener('visibilitychange', () => document.hidden && keep())

  let isTaken = false
  return () => {
    // A store that is emptied stays so.
    const last = isTaken ? undefined : snapshots.get(name)
    isTaken = true
    return last?.owner === accountKey() ? (last.state as State) : {}
  }
}
