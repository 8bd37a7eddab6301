import { moveDraft } from '@/core/drafts/drafts'
import { isNotFound } from '@/core/portal/http'
import type { StoreAction } from '@/core/store/actions'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { keepWhile, type DurableOptions } from './durable'
import { useNetworkStore } from './network'
import { OfflineError } from './offline-error'
import { enqueue, sentDraft } from './enqueue'
import { replayDone, replayStoredRequests } from './replay'
import { waitingWrites } from './waiting'

interface QueryOptions<Payload, Result> extends DurableOptions<Result> {
  /** Offline the action runs too, since it can serve what it has kept; the call still rejects. */
  tryCache?: boolean
  /** The name of the draft that is sent (`useDraft`): its words are there again if a queued write is refused. */
  draft?: string
  /**
   * For a change of a record: the action that reads it anew, given the same payload. What was saved
   * elsewhere since the draft was begun isn't written over before its writer has said so.
   */
  refetch?: StoreAction<Payload, object>
  /** The draft that takes the words when their record is gone. */
  ifGone?: string
}

/**
 * Runs a store action the way a screen needs it: `sendQuery('set', useCommentsStore().sendVote, vote)`.
 * Online it settles as the action does. Offline a read is refused and a write is queued; both reject
 * with an `OfflineError` that tells which. 'post' is for writes that make no sense later: offline they
 * are refused like a read. Actions themselves call the portal, never this: it waits for them.
 */
export async function sendQuery<Payload, Result>(
  kind: 'get' | 'set' | 'post',
  action: StoreAction<Payload, Result>,
  ...[payload, options = {}]: undefined extends Payload
    ? [payload?: Payload, options?: QueryOptions<Payload, Result>]
    : [payload: Payload, options?: QueryOptions<Payload, Result>]
): Promise<Result> {
  const send = () => sendNow(kind, action, payload as Payload, options)
  const isDurable = options.isDurable || options.now
  return isDurable ? keepWhile(action as StoreAction, payload, options, send) : send()
}

async function sendNow<Payload, Result>(
  kind: 'get' | 'set' | 'post',
  action: StoreAction<Payload, Result>,
  payload: Payload,
  { tryCache = false, isDurable, ...options }: QueryOptions<Payload, Result>,
): Promise<Result> {
  const network = useNetworkStore()
  // What was written offline goes first, or it would look undone. The network may go meanwhile.
  if (network.status) await replayDone()
  // An older write of the same kind still waits: this one follows it, or the older would win.
  const mayWait = kind === 'set' || isDurable
  const follows = mayWait && waitingWrites(action).length > 0
  if (network.status && !follows) {
    const { draft, refetch, ifGone } = options
    try {
      if (draft && refetch) {
        const { assertCurrent } = await import('@/core/drafts/merge')
        await assertCurrent(sentDraft(draft), () => refetch(payload))
      }
      return await action(payload)
    } catch (error) {
      if (draft && ifGone && isNotFound(error)) moveDraft(draft, ifGone)
      throw error
    }
  }
  if (tryCache) await action(payload).catch(() => {})
  const id = (kind === 'set' || follows) && enqueue(action as StoreAction, payload, options)
  if (id) {
    if (network.status) void replayStoredRequests()
    const message = t('services.sendQuery.error_message_set')
    void showToast({ message, duration: 2000 })
    throw new OfflineError(message, true, id)
  }
  throw new OfflineError(t('services.sendQuery.error_message_get'), false)
}
