import { accountKey } from '@/core/session/account-key'
import { isPageOver, snapshots } from '@/core/store/persistence'

/**
 * Keeps a part of a store's state for a restart without a network: cheap phones end the app when the camera
 * opens. Unlike persisted state it is read with its store alone, so home doesn't wait for it. `state` returns
 * only what was used last. The returned function reads the snapshot.
 */
export function restartSnapshot<State>(name: string, state: () => State): () => Partial<State> {
  function save() {
    const owner = accountKey()
    if (owner && !isPageOver()) snapshots.put(name, { owner, state: state() })
  }
  addEventListener('pagehide', save)
  document.addEventListener('visibilitychange', () => document.hidden && save())

  let isRead = false
  return () => {
    // A store that is reset stays empty.
    const snapshot = isRead ? undefined : snapshots.get(name)
    isRead = true
    return snapshot?.owner === accountKey() ? (snapshot.state as State) : {}
  }
}
