import { returnDraft } from '@/core/drafts/drafts'
import { elapsedSince } from '@/core/elapsed'
import { SilentFailure } from '@/core/failure'
import { isNotFound, isHttpError } from '@/core/portal/http'
import { showReason } from '@/core/portal/show-error'
import { accountKey } from '@/core/session/account-key'
import { findAction } from '@/core/store/actions'
import { useNetworkStore, type StoredRequest } from './network'
import { isPortalDown, isRetryable, OfflineError, EditConflict } from './offline-error'
import { settleOutcome } from './outcomes'
import { showRefusal } from './refused'
import { requestsToSend } from './waiting'

/**
 * Sends what waits in a queue, one after the other. A write leaves the queue when the portal has taken or
 * refused it. Its code comes when something waits: see `replay.ts`.
 */
export async function sendAll(queue: string): Promise<void> {
  const network = useNetworkStore()
  /** Stores with a write that has to wait: their later writes may build on it, so they wait, too. */
  const held = new Set<string>()
  const owner = accountKey()
  // A window that was asleep hasn't heard yet what another one has sent.
  network.readRequests()
  for (const request of requestsToSend(queue)) {
    const store = request.action.split('/')[0]!
    if (held.has(store)) continue
    // Meanwhile somebody else may have signed in, or the network gone.
    const isWaiting = network.storedRequests.some(({ id }) => id === request.id)
    if (network.isOffline || !isWaiting || accountKey() !== owner) break
    const failure = await send(request)
    const wait = failure && waitAfter(failure.error, request)
    if (wait === 'all') break
    if (wait === 'store') held.add(store)
    else {
      const isDecided = failure?.error instanceof EditConflict
      if (failure && !isDecided && !isSeen(request)) showRefusal({ request, error: failure.error })
      if (failure && queue) network.changeRequest(request.id, { isRefused: true })
      else settle(request, failure?.error)
    }
  }
}

/** Code that can't be loaded says nothing about the write: it is sent later. */
function outOfReach(): never {
  throw new SilentFailure('Its code is out of reach')
}
const actionOf = (name: string) => findAction(name).catch(outOfReach)

async function send(request: StoredRequest): Promise<{ error: unknown } | undefined> {
  const { id, action, query, draft, refetch } = request
  try {
    // A newer app may lack the action: then there is nothing to run, and the write leaves the queue.
    const run = await actionOf(action)
    const read = refetch && (await actionOf(refetch))
    if (read && draft) {
      const { assertCurrent } = await import('@/core/drafts/merge').catch(outOfReach)
      const current = await assertCurrent(draft, async () => Object(await read(query)))
      // Asked once, however often it is sent.
      useNetworkStore().changeRequest(id, { draft: current })
    }
    await run?.(query)
    return undefined
  } catch (error) {
    return { error }
  }
}

/** Its writer is still there and sees it marked as not sent in its queue: a notice isn't needed. */
const isSeen = ({ queue, time, isRefused }: StoredRequest) =>
  queue && (isRefused === false || elapsedSince(time) < 60_000)

const retryPeriod = 3 * 24 * 60 * 60_000

/**
 * Whether a write stays for a later try, and what waits with it. A fault of our own code counts as a
 * refusal: trying again would block the queue for good.
 */
function waitAfter(error: unknown, request: StoredRequest): 'all' | 'store' | undefined {
  const { id, queue, triedSince = Date.now() } = request
  if (isSeen(request) && !request.triedSince) showReason(error)
  if (!(queue ? isPortalDown : isRetryable)(error)) return undefined
  const isSessionOver = isHttpError(error) && error.response?.status === 401
  if (error instanceof OfflineError || isSessionOver) return 'all'
  useNetworkStore().changeRequest(id, { triedSince })
  if (Date.now() - triedSince > retryPeriod) return undefined
  return isPortalDown(error) ? 'all' : 'store'
}

function settle({ id, draft }: StoredRequest, refusal: unknown): void {
  const isGivenUp = refusal instanceof EditConflict && refusal.isGivenUp
  if (refusal && draft && !isGivenUp) {
    const { name, value, base, ifGone } = draft
    if (ifGone && isNotFound(refusal)) returnDraft(ifGone, value)
    else returnDraft(name, value, base)
  }
  useNetworkStore().removeRequest(id)
  settleOutcome(id, refusal)
}
