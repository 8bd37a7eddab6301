import { returnDraft } from '@/core/drafts/drafts'
import { elapsedSince } from '@/core/elapsed'
import { SilentFailure } from '@/core/failure'
import { isLocked } from '@/core/lock'
import { isNotFound } from '@/core/portal/http'
import { showReason } from '@/core/portal/show-error'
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
import { settleOutcome } from './outcomes'
import { showRefusal } from './refused'
import { requestsToSend } from './waiting'

/**
 * Sends the writes of a queue, one after the other. A write leaves the queue when the portal has accepted or
 * refused it. This code loads when something waits: see `replay.ts`.
 */
export async function sendAll(queue: string): Promise<void> {
  const network = useNetworkStore()
  /** Stores with a write that has to wait: their later writes may build on it, so they wait, too. */
  const blocked = new Set<string>()
  const owner = accountKey()
  // A frozen window doesn't know yet what another one has sent.
  network.readRequests()
  for (const request of requestsToSend(queue)) {
    const store = request.action.split('/')[0]!
    // Another window may be sending it.
    if (blocked.has(store) || (await isLocked(request.id))) continue
    // Meanwhile the network may have gone, or another user have signed in.
    if (network.isOffline || !isWaiting(request) || accountKey() !== owner) break
    try {
      await send(request)
      settle(request)
    } catch (error) {
      if (isOnScreen(request) && !request.triedSince) showReason(error)
      if (!mayRetry(error, request)) {
        refuse(request, error)
        continue
      }
      if (isPaused(error)) break
      const { id, triedSince = Date.now() } = request
      network.changeRequest(id, { triedSince })
      // The error may be due to this request only, as a proxy's 504: others have their try.
      if (!request.isDeletion) blocked.add(store)
    }
  }
}

/** Code that can't be loaded says nothing about the write: it is sent later. */
function failToLoad(): never {
  throw new SilentFailure('Code can’t be loaded')
}
const loadAction = (name: string) => findAction(name).catch(failToLoad)

async function send({ id, action, query, draft, refetch }: StoredRequest): Promise<void> {
  // A newer app may lack the action: then there is nothing to run, and the write leaves the queue.
  const run = await loadAction(action)
  const read = refetch && (await loadAction(refetch))
  if (read && draft) {
    const { assertCurrent } = await import('@/core/drafts/merge').catch(failToLoad)
    const current = await assertCurrent(draft, async () => Object(await read(query)))
    // The user is asked once, however often it is sent.
    useNetworkStore().changeRequest(id, { draft: current })
  }
  await run?.(query)
}

/** The author still sees the write marked as not sent: no notice is needed. */
const isOnScreen = ({ queue, time, state }: StoredRequest) =>
  queue && (state === 'resent' || elapsedSince(time) < 60_000)

const retryPeriod = 3 * 24 * 60 * 60_000

/** The phone is offline, or the user has to sign in first: the portal hasn't been tried. */
const isPaused = (error: unknown) => error instanceof OfflineError || isSessionOver(error)

/** A fault of our own code counts as a refusal: trying again would block the queue for good. */
function mayRetry(error: unknown, { queue, triedSince = Date.now() }: StoredRequest): boolean {
  const isTemporary = queue ? isPortalDown(error) : isRetryable(error)
  return isPaused(error) || (isTemporary && Date.now() - triedSince <= retryPeriod)
}

function refuse(request: StoredRequest, error: unknown): void {
  const isDecided = error instanceof EditConflict
  if (!isDecided && !isOnScreen(request)) showRefusal({ request, error })
  if (request.queue) useNetworkStore().changeRequest(request.id, { state: 'refused' })
  else settle(request, error)
}

function settle({ id, draft }: StoredRequest, refusal?: unknown): void {
  const isDiscarded = refusal instanceof EditConflict && refusal.isDiscarded
  if (refusal && draft && !isDiscarded) {
    const { name, value, base, ifGone } = draft
    if (ifGone && isNotFound(refusal)) returnDraft(ifGone, value)
    else returnDraft(name, value, base)
  }
  useNetworkStore().removeRequest(id)
  settleOutcome(id, refusal)
}
