import type { inTurn } from '@/core/in-turn'
import { isCancel, isHttpError } from '@/core/portal/http'
import type { StoreAction } from '@/core/store/actions'
import { useNetworkStore } from './network'
import { isForLater, isQueued, OfflineError } from './offline-error'
import { replayStoredRequests } from './replay'
import { unfinished } from './send-draft'
import { queue, randomId, sendQuery } from './send-query'
import { sentFromHere, waitingWrites } from './waiting'

/**
 * iPhones cut off every call as soon as another page is asked for, and leave this one only when that has
 * come. Whether a call without an answer has failed or its page is on the way out shows by then.
 */
const leaveTaking = 3000
const hasNoAnswer = (error: unknown) => isHttpError(error) && !isCancel(error) && !error.response

/**
 * `sendQuery` for what people see as done before the portal has heard of it: a deletion that could be taken
 * back, a progress, a count. Out of sight, where the phone may end the app, it waits in the offline queue
 * until there is an answer, so the next start sends it. Only for what may arrive twice. What has to come
 * after older ones names their `turn` (`inTurn()`): it is kept while it waits for them, too.
 */
export async function sendDurably<Payload, Result>(
  kind: 'set' | 'post',
  action: StoreAction<Payload, Result>,
  payload: Payload,
  turn: ReturnType<typeof inTurn> = (run) => run(),
): Promise<Result> {
  const id = randomId()
  let isKept = false
  let isForQueue = false
  const keep = () => (isKept ||= queue(action as StoreAction, payload, { id }) !== undefined)
  sentFromHere.add(id)
  unfinished.add(keep)
  if (document.hidden) keep()
  try {
    return await turn(() => {
      // Behind an older one that still waits, or that would win in the end.
      const follows = waitingWrites(action as StoreAction).length > 0
      const run = action as StoreAction<unknown, Result>
      return sendQuery(follows ? 'set' : kind, run, payload)
    })
  } catch (error) {
    if (!isKept && hasNoAnswer(error)) await new Promise((go) => setTimeout(go, leaveTaking))
    isForQueue = isKept && isForLater(error) && !isQueued(error)
    throw isForQueue ? new OfflineError('', true, id) : error
  } finally {
    unfinished.delete(keep)
    sentFromHere.delete(id)
    if (isForQueue) void replayStoredRequests()
    else useNetworkStore().removeRequest(id)
  }
}
