import { returnDraft } from '@/core/drafts/drafts'
import { elapsedSince } from '@/core/elapsed'
import { SilentFailure } from '@/core/failure'
import { isHttpError, isNotFound } from '@/core/portal/http'
import { showReason } from '@/core/portal/show-error'
import { currentPage } from '@/core/router/current'
import { accountKey } from '@/core/session/account-key'
import { findAction } from '@/core/store/actions'
import { isWaiting, useNetworkStore, type StoredRequest } from './network'
import {
  EditConflict,
  isPortalDown,
  isRetryable,
  isSessionOver,
  OfflineError,
} from './offline-error'
import { awaited, settleOutcome, type Outcome } from './outcomes'
import { showRefusal } from './refused'
import { recordOf, requestsToSend } from './waiting'

/**
 * Sends the writes of a queue, one after the other. A write leaves the queue when the portal has accepted or
 * refused it. This code loads when there is something to send: see `replay.ts`.
 */
export async function sendAll(queue: string): Promise<void> {
  const network = useNetworkStore()
  const owner = accountKey()
  // A frozen window doesn't know yet what another one has sent.
  network.readRequests()
  /** Records with a write that has to wait: their later ones may build on it. */
  const blocked = new Set<string>()
  for (const request of requestsToSend(queue)) {
    // Meanwhile the network may have gone, or another user have signed in.
    if (network.isOffline || accountKey() !== owner) return
    const record = recordOf(request)
    if (blocked.has(record) || !isWaiting(request)) continue
    try {
      settle(request, { answer: await send(request) })
    } catch (error) {
      if (isOnScreen(request) && !request.triedSince) showReason(error)
      if (!mayRetry(error, request)) {
        refuse(request, error)
        continue
      }
      noteFailure(error, request)
      if (stopsAll(error)) return
      blocked.add(record)
    }
  }
}

/** Code that can't be loaded says nothing about the write: it is sent later. */
function failToLoad(): never {
  throw new SilentFailure('Code can’t be loaded')
}
const loadAction = (name: string) => findAction(name).catch(failToLoad)

async function send({ id, action, query, draft, refetch }: StoredRequest): Promise<unknown> {
  // A newer app may lack the action: then there is nothing to run, and the write leaves the queue.
  const run = await loadAction(action)
  const read = refetch && (await loadAction(refetch))
  if (read && draft) {
    const { assertCurrent } = await import('@/core/drafts/merge').catch(failToLoad)
    const current = await assertCurrent(draft, async () => Object(await read(query)))
    // The user is asked once, however often it is sent.
    useNetworkStore().changeRequest(id, { draft: current })
  }
  return run?.(query)
}

/** No notice is needed: the author sees the write marked as not sent, unless they are signing out. */
const isOnScreen = ({ isShown, time, state }: StoredRequest) =>
  isShown &&
  (state === 'resent' || elapsedSince(time) < 60_000) &&
  currentPage().meta.layout !== 'auth-layout'

/** The phone is offline, or the user has to sign in first: that says nothing about the write. */
const isPaused = (error: unknown) => error instanceof OfflineError || isSessionOver(error)
const hasStatus = (error: unknown, ...statuses: number[]) =>
  isHttpError(error) && statuses.includes(error.response?.status ?? 0)

/** The other writes would fail, too. A 504 or a missing answer may be due to this one only. */
const stopsAll = (error: unknown) => isPaused(error) || hasStatus(error, 429, 502, 503)

const hour = 60 * 60_000

/** A fault of our own code counts as a refusal: trying again would block the queue for good. */
function mayRetry(error: unknown, request: StoredRequest): boolean {
  const { id, isShown, hasEndedSession, triedSince = Date.now() } = request
  if (isPaused(error)) return !(hasEndedSession && hasStatus(error, 401))
  // A user who sees the error can try again.
  const isSeen = isShown || (awaited.get(id)?.isAutosave === false && !document.hidden)
  const isTemporary = isSeen ? isPortalDown(error) : isRetryable(error)
  // Other errors may be due to the write itself.
  const period = isPortalDown(error) ? 72 * hour : hour
  return isTemporary && Date.now() - triedSince <= period
}

function noteFailure(error: unknown, { id, triedSince = Date.now() }: StoredRequest): void {
  const { changeRequest } = useNetworkStore()
  if (!isPaused(error)) changeRequest(id, { triedSince })
  else if (hasStatus(error, 401)) changeRequest(id, { hasEndedSession: true })
}

/** An item that is gone disappears with the like, which needs no notice. */
const isLikeOfGone = ({ queue }: StoredRequest, error: unknown) =>
  queue === 'likes' && isNotFound(error)

function refuse(request: StoredRequest, error: unknown): void {
  // Dropped while it was sent.
  if (!isWaiting(request)) return
  const isTold =
    error instanceof EditConflict ||
    isOnScreen(request) ||
    awaited.has(request.id) ||
    isLikeOfGone(request, error)
  if (!isTold) showRefusal({ request, error })
  if (request.isShown) useNetworkStore().changeRequest(request.id, { state: 'refused' })
  else settle(request, { refusal: error })
}

function settle({ id, draft }: StoredRequest, outcome: Outcome): void {
  const { refusal } = outcome
  const isDiscarded = refusal instanceof EditConflict && refusal.isDiscarded
  if (refusal && draft && !isDiscarded) {
    const { name, value, base, ifGone } = draft
    if (ifGone && isNotFound(refusal)) returnDraft(ifGone, value)
    else returnDraft(name, value, base)
  }
  useNetworkStore().removeRequest(id)
  settleOutcome(id, outcome)
}
