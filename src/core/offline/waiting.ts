import { isOlderThan, keptFor } from '@/core/elapsed'
import { accountKey } from '@/core/session/account-key'
import { nameOfAction, type StoreAction } from '@/core/store/actions'
import { useNetworkStore, type StoredRequest } from './network'
import { awaited, settleOutcome } from './outcomes'

/** The queued requests of the signed-in user. */
export function ownRequests(): StoredRequest[] {
  const account = accountKey()
  return useNetworkStore().storedRequests.filter(({ owner }) => owner === account)
}

export const requestsToSend = (name: string): StoredRequest[] =>
  ownRequests().filter(({ queue, state }) => queue === name && state !== 'refused')

/** The ids in the payload. A chat's messages keep their order. */
export function recordOf({ query, isShown }: Pick<StoredRequest, 'query' | 'isShown'>): string {
  if (isShown) return ''
  if (typeof query !== 'object') return String(query)
  const fields = Object.entries(query ?? {}).filter(([name]) => /id$/i.test(name))
  return String(fields.map(([, id]) => id))
}

/** Whether an older write of the same record still waits in a queue. */
export function isRecordWaiting(queue: string, query: unknown): boolean {
  const record = recordOf({ query })
  return requestsToSend(queue).some(
    (request) => !awaited.has(request.id) && recordOf(request) === record,
  )
}

/**
 * The payloads of an action's waiting requests, also from before a restart: their form shows that they wait. Those
 * that are just being sent for the first time aren't among them.
 */
export function waitingPayloads<Payload>(action: StoreAction<Payload>): Payload[] {
  const requests = waitingRequests(action).filter(({ id }) => !awaited.has(id))
  return requests.map(({ query }) => query)
}

/** An action's requests in the queue: waiting, being sent, or refused and still shown. */
export function waitingRequests<Payload>(action: StoreAction<Payload>): StoredRequest<Payload>[] {
  const name = nameOfAction(action as StoreAction)
  return ownRequests().filter((request) => request.action === name) as StoredRequest<Payload>[]
}

/** Removes queued requests that would undo a later one of another kind. Their screens take them as sent. */
export function dropWaiting<Payload>(
  action: StoreAction<Payload>,
  isOutdated: (payload: Payload, id: string) => boolean = () => true,
): void {
  for (const { id, query } of waitingRequests(action)) {
    if (!isOutdated(query, id)) continue
    useNetworkStore().removeRequest(id)
    settleOutcome(id)
  }
}

/** Deletes the old requests of users who haven't come back to this phone. */
export function dropAbandonedRequests(): void {
  const network = useNetworkStore()
  const account = accountKey()
  for (const { id, owner, time } of network.storedRequests)
    if (owner !== account && isOlderThan(keptFor, time)) network.removeRequest(id)
}
