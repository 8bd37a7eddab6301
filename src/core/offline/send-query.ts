import { moveDraft, saveDrafts } from '@/core/drafts/drafts'
import { Failure } from '@/core/failure'
import { isNotFound } from '@/core/portal/http'
import { showError } from '@/core/portal/show-error'
import { useAuthStore } from '@/core/session/auth'
import { nameOfAction, type StoreAction } from '@/core/store/actions'
import { t } from '@/core/texts'
import { enqueue, sentDraft, storeOf } from './enqueue'
import { isWaiting, useNetworkStore, type StoredRequest } from './network'
import { OfflineError } from './offline-error'
import { awaited, waitForOutcome } from './outcomes'
import { isInModule, nameOfWrite } from './refused'
import { replayDone, replayQueue } from './replay'
import { showQueued } from './show-queued'
import { dropWaiting, isRecordWaiting } from './waiting'

interface QueryOptions<Payload> {
  /** Runs the action offline, too, to show what it has cached; the call still rejects. */
  tryCache?: boolean
  /** The name of the draft that is sent (`useDraft`): restored if the queued write is refused. */
  draft?: string
  /**
   * The action that reads the changed record, given the same payload. If the record was changed elsewhere since
   * the draft was begun, the user is asked before it is overwritten.
   */
  refetch?: StoreAction<Payload, object>
  /** The draft that gets the words when their record is gone. */
  ifGone?: string
  /**
   * For a write that the user sees as done already, as a quantity or a deletion: online it goes through the offline
   * queue, too, so that it isn't lost when the app ends or no answer comes. Only for writes that may arrive twice.
   */
  isDurable?: boolean
  /** The same for a form that saves as it changes, without a button: it shows by itself what isn't saved yet. */
  isAutosave?: boolean
  /** The queue that keeps the write in order, if not its store's: see `StoredRequest`. */
  queue?: string
}

/**
 * Runs a store action for a screen: `sendQuery('set', useCommentsStore().sendVote, vote)`. Online it settles as
 * the action does. Offline it rejects with an `OfflineError`: a 'set' is queued, a 'get' is refused, and so is a
 * 'post', a write that makes no sense later. Actions that are queued never call this: it may wait for their queue.
 */
export async function sendQuery<Payload, Result>(
  kind: 'get' | 'set' | 'post',
  action: StoreAction<Payload, Result>,
  ...[payload, options = {}]: undefined extends Payload
    ? [payload?: Payload, options?: QueryOptions<Payload>]
    : [payload: Payload, options?: QueryOptions<Payload>]
): Promise<Result> {
  const network = useNetworkStore()
  const query = payload as Payload
  const { isAutosave = false, isDurable = isAutosave } = options
  if (isDurable && (kind === 'set' || network.status)) {
    if (isAutosave) {
      // The request sends what the draft has, also if the app ends now.
      saveDrafts()
      // One waiting request sends all that a form has changed: a new one, as an older may be on its way without it.
      dropWaiting(action, (older, id) => isSame(older, query) && !awaited.has(id))
    }
    const request = enqueue(action as StoreAction, query, { ...options, isDurable })
    if (request) return sendQueued(request, isAutosave)
  }
  // Writes made offline go first, or this one would miss them. The network may go meanwhile.
  if (network.status) await replayDone()
  // A write follows older ones of its record that still wait, or the older would win.
  const queue = options.queue ?? storeOf(nameOfAction(action as StoreAction))
  const follows = kind === 'set' && isRecordWaiting(queue, query)
  if (network.status && !follows) return sendNow(action, query, options)
  if (options.tryCache) await action(query).catch(() => {})
  const request = kind === 'set' ? enqueue(action as StoreAction, query, options) : undefined
  if (!request) throw new OfflineError(t('services.sendQuery.error_message_get'), false)
  void replayQueue(request.queue)
  throw queuedError(request)
}

async function sendNow<Payload, Result>(
  action: StoreAction<Payload, Result>,
  payload: Payload,
  { draft, refetch, ifGone }: QueryOptions<Payload>,
): Promise<Result> {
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

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** Sends what waits in the queue up to this write, and settles as the action does. */
async function sendQueued<Result>(request: StoredRequest, isAutosave: boolean): Promise<Result> {
  if (useNetworkStore().isOffline) throw queuedError(request, isAutosave)
  awaited.set(request.id, { isAutosave })
  // If the queue's code needs a reload, the write is sent after it.
  const sent = replayQueue(request.queue).catch(showError)
  const outcome = await Promise.race([waitForOutcome(request.id), sent])
  awaited.delete(request.id)
  const refusal = outcome?.refusal
  if (refusal instanceof Failure && !isInModule(request)) refusal.about = nameOfWrite(request)
  if (refusal) throw refusal
  // Another browser window may have sent it.
  if (outcome || !isWaiting(request)) return outcome?.answer as Result
  // After the end of the session a notice asks to sign in again.
  throw queuedError(request, isAutosave || !useAuthStore().isSignedIn)
}

function queuedError(request: StoredRequest, isSilent = false): OfflineError {
  if (!isSilent) showQueued(request)
  return new OfflineError('', true, request.id)
}
