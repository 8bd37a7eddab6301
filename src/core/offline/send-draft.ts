import type { StoreAction } from '@/core/store/actions'
import { isForLater } from './offline-error'
import { replayStoredRequests } from './replay'
import { queue } from './send-query'
import { waitingWrites } from './waiting'

/** Of what is on its way: the phone may end the app, or its person the session, before it has arrived. */
export const unfinished = new Set<() => boolean>()
export function keepUnfinished(): void {
  for (const keep of unfinished) keep()
}
document.addEventListener('visibilitychange', () => document.hidden && keepUnfinished())

/**
 * Sends answers that are kept in a draft and saved as they change. When the portal can't take them just
 * now, or the phone may end the app before it has, `action` waits in the offline queue: it sends what the
 * draft holds by then, so it waits only once. Rejects with a refusal only.
 */
export async function sendDraft<Payload>(
  send: () => Promise<unknown>,
  action: StoreAction<Payload>,
  payload: Payload,
): Promise<'sent' | 'queued'> {
  const wanted = JSON.stringify(payload)
  const keep = () =>
    waitingWrites(action).some((one) => JSON.stringify(one) === wanted) ||
    queue(action as StoreAction, payload) !== undefined
  if (document.hidden) keep()
  unfinished.add(keep)
  try {
    await send()
    return 'sent'
  } catch (error) {
    if (!isForLater(error) || !keep()) throw error
    void replayStoredRequests()
    return 'queued'
  } finally {
    unfinished.delete(keep)
  }
}
