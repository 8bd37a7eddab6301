import { shallowReactive } from 'vue'
import { isOlderThan, keptFor } from '@/core/elapsed'
import { accountKey } from '@/core/session/account-key'
import { nameOfAction, type StoreAction } from '@/core/store/actions'
import { useNetworkStore, type StoredRequest } from './network'
import { settleOutcome } from './outcomes'

/** Ids of queued writes that this window is sending already: they are queued in case the app ends. */
export const beingSent = shallowReactive(new Set<string>())

/** The queued writes of the person who is here. */
export function ownRequests(): StoredRequest[] {
  const here = accountKey()
  return useNetworkStore().storedRequests.filter(
    ({ id, owner }) => owner === here && !beingSent.has(id),
  )
}

/** Those of a queue, '' for all that has none; what was refused there waits for its writer. */
export const requestsToSend = (name: string): StoredRequest[] =>
  ownRequests().filter(({ queue = '', state }) => queue === name && state !== 'refused')

/**
 * What an action was asked to do without a network and hasn't sent yet, also before a restart. A form
 * whose write waits says so instead of offering to send it again.
 */
export function waitingWrites<Payload>(action: StoreAction<Payload>): Payload[] {
  return waitingRequests(action).map(({ query }) => query)
}

/** The same with what has become of each so far. */
export function waitingRequests<Payload>(action: StoreAction<Payload>): StoredRequest<Payload>[] {
  const name = nameOfAction(action as StoreAction)
  return ownRequests().filter((request) => request.action === name) as StoredRequest<Payload>[]
}

/** Something later of another kind takes their place: sent after it, they would go over it. */
export function dropWaiting<Payload>(
  action: StoreAction<Payload>,
  isOvertaken: (payload: Payload) => boolean = () => true,
): void {
  for (const { id, query } of waitingRequests(action)) {
    if (!isOvertaken(query)) continue
    useNetworkStore().removeRequest(id)
    settleOutcome(id)
  }
}

/** Other users' writes go when their users don't come back to this phone. */
export function dropAbandonedWrites(): void {
  const network = useNetworkStore()
  const here = accountKey()
  for (const { id, owner, time } of network.storedRequests)
    if (owner !== here && isOlderThan(keptFor, time)) network.removeRequest(id)
}
