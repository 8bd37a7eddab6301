import { moveDraft } from '@/core/drafts/drafts'
import { withLock } from '@/core/lock'
import { isHttpError, isNotFound } from '@/core/portal/http'
import type { serialQueue } from '@/core/serial-queue'
import type { StoreAction } from '@/core/store/actions'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { enqueue, sentDraft } from './enqueue'
import { useNetworkStore } from './network'
import { isPortalDown, isQueued, isRetryable, isSessionOver, OfflineError } from './offline-error'
import { replayDone, replayStoredRequests } from './replay'
import { beingSent, dropWaiting, waitingPayloads } from './waiting'

interface QueryOptions<Payload, Result> {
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
   * For a write that the user sees as done already, as a quantity: it waits in the offline queue until it is
   * answered, also when the app ends before. Only for writes that may arrive twice.
   */
  isDurable?: boolean
  /** A durable write that holds up no later one: nothing builds on it. */
  isDeletion?: boolean
  /** Runs a durable write after the older ones of the same thing (`serialQueue()`). */
  turn?: ReturnType<typeof serialQueue>
  /**
   * For answers that are kept in a draft and saved as they change: sends them now. If that fails, the action
   * itself sends the draft later.
   */
  now?: () => Promise<Result>
}

/**
 * Runs a store action for a screen: `sendQuery('set', useCommentsStore().sendVote, vote)`. Online it settles as
 * the action does. Offline it rejects with an `OfflineError`: a 'set' is queued, a 'get' is refused, and so is a
 * 'post', a write that makes no sense later. Actions never call this, as it may wait for the queue that runs them.
 */
export async function sendQuery<Payload, Result>(
  kind: 'get' | 'set' | 'post',
  action: StoreAction<Payload, Result>,
  ...[payload, options = {}]: undefined extends Payload
    ? [payload?: Payload, options?: QueryOptions<Payload, Result>]
    : [payload: Payload, options?: QueryOptions<Payload, Result>]
): Promise<Result> {
  const send = (id?: string) => sendNow(kind, action, payload as Payload, options, id)
  return options.isDurable || options.isDeletion || options.now
    ? sendDurably(action, payload as Payload, options, send)
    : send()
}

async function sendNow<Payload, Result>(
  kind: 'get' | 'set' | 'post',
  action: StoreAction<Payload, Result>,
  payload: Payload,
  { tryCache = false, isDurable = false, ...options }: QueryOptions<Payload, Result>,
  /** The id of a durable write, which is in the queue already. */
  queuedId?: string,
): Promise<Result> {
  const network = useNetworkStore()
  // Writes made offline go first, or this one would miss them. The network may go meanwhile.
  if (network.status) await replayDone()
  // A write follows older ones of its action that still wait, or the older would win.
  const isOrdered = (kind === 'set' || isDurable) && !options.isDeletion
  const follows = isOrdered && waitingPayloads(action).length > 0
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
  const id =
    kind === 'set' || follows
      ? (queuedId ?? enqueue(action as StoreAction, payload, options))
      : undefined
  if (!id) throw new OfflineError(t('services.sendQuery.error_message_get'), false)
  if (network.status) void replayStoredRequests()
  throw queuedError(id)
}

/** Tells the user that the write is sent later. */
function queuedError(id: string): OfflineError {
  const { isOffline } = useNetworkStore()
  const message = t(`services.sendQuery.${isOffline ? 'error_message_set' : 'no_answer'}`)
  void showToast({ message, duration: 2000 })
  return new OfflineError(message, true, id)
}

/** Puts a write into the queue before it is sent, and takes it out with its answer: the app may end between. */
async function sendDurably<Payload, Result>(
  action: StoreAction<Payload, Result>,
  payload: Payload,
  options: QueryOptions<Payload, Result>,
  send: (id?: string) => Promise<Result>,
): Promise<Result> {
  const { now, turn = (run) => run() } = options
  const id = enqueue(action as StoreAction, payload, options)
  // The phone has no room for it.
  if (!id) return turn(now ?? send)
  beingSent.add(id)
  const answer = turn(now ?? (() => send(id)))
  // Other browser windows share the queue: the lock keeps them from sending it, too.
  const unlocked = withLock(id, () => answer).catch(() => {})
  let isWaiting = false
  try {
    return await answer
  } catch (error) {
    // As the app closes, the user can’t see the error and try again.
    const isTemporary = now || document.hidden ? isRetryable(error) : isUndecided(error)
    isWaiting = isTemporary || isQueued(error) || isSessionOver(error)
    if (!isTemporary) throw error
    // A form that saves as it changes shows by itself what isn't saved.
    throw now ? new OfflineError('', true, id) : queuedError(id)
  } finally {
    // One waiting write sends the whole draft.
    if (isWaiting && now) dropWaiting(action, (older) => isSame(older, payload))
    if (!isWaiting) useNetworkStore().removeRequest(id)
    beingSent.delete(id)
    if (isWaiting) void unlocked.then(replayStoredRequests)
  }
}

/** The portal has neither accepted nor refused the write. */
const isUndecided = (error: unknown) =>
  isHttpError(error) && isPortalDown(error) && !isSessionOver(error)

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)
