import { shallowReactive } from 'vue'
import { isOlderThan, keptFor } from '@/core/elapsed'
import { accountKey } from '@/core/session/account-key'
import { nameOfAction, type StoreAction } from '@/core/store/actions'
import { useNetworkStore, type StoredRequest } from './network'
import { isRetryable } from './offline-error'
import { settleOutcome } from './outcomes'

/** Ids of queued requests that this window is sending already: they are queued in case the app ends. */
export const beingSent = shallowReactive(new Set<string>())

/** The waiting requests of the signed-in user, and refused ones that their author still sees. */
export function ownRequests(): StoredRequest[] {
  const account = accountKey()
  return useNetworkStore().storedRequests.filter(
    ({ id, owner }) => owner === account && !beingSent.has(id),
  )
}

/** Those of one queue; '' for requests without a queue of their own. */
export const requestsToSend = (name: string): StoredRequest[] =>
  ownRequests().filter(({ queue = '', state }) => queue === name && state !== 'refused')

/** The payloads of an action's waiting requests, also from before a restart: their form shows that they wait. */
export function waitingPayloads<Payload>(action: StoreAction<Payload>): Payload[] {
  return waitingRequests(action).map(({ query }) => query)
}

/** An action's waiting requests. */
export function waitingRequests<Payload>(action: StoreAction<Payload>): StoredRequest<Payload>[] {
  const name = nameOfAction(action as StoreAction)
  return ownRequests().filter((request) => request.action === name) as StoredRequest<Payload>[]
}

/** Removes waiting requests that would undo a later one of another kind. */
export function dropWaiting<Payload>(
  action: StoreAction<Payload>,
  isOutdated: (payload: Payload) => boolean = () => true,
): void {
  for (const { id, query } of waitingRequests(action)) if (isOutdated(query)) remove(id)
}

function remove(id: string): void {
  useNetworkStore().removeRequest(id)
  settleOutcome(id)
}

/**
 * Sends waiting requests ahead of a write after which the portal would refuse them. Those that it refuses already
 * stay in the queue, which reports them.
 */
export async function sendWaiting<Payload>(
  action: StoreAction<Payload>,
  isMeant: (payload: Payload) => boolean,
): Promise<void> {
  for (const { id, query } of waitingRequests(action)) {
    if (!isMeant(query)) continue
    try {
      await action(query)
      remove(id)
    } catch (error) {
      if (isRetryable(error)) throw error
    }
  }
}

/** Deletes the old requests of users who haven't come back to this phone. */
export function dropAbandonedRequests(): void {
  const network = useNetworkStore()
  const account = accountKey()
  for (const { id, owner, time } of network.storedRequests)
    if (owner !== account && isOlderThan(keptFor, time)) network.removeRequest(id)
}
