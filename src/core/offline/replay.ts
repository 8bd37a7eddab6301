import { tellFailure } from '@/core/messages/tell-failure'
import { isCancel, isHttpError } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { findAction } from '@/core/store/actions'
import { useNetworkStore, type StoredRequest } from './network'

let replaying: Promise<void> | undefined
/** Asked for since the present round began: the network was gone once more, or somebody came in. */
let isWanted = false

/**
 * Sends the writes that were made offline, one after the other, so that two of the same thing arrive
 * in the order in which they were meant. A write leaves the queue when the portal has answered it;
 * without an answer, or with the session over, it stays for the next time.
 */
export async function replayStoredRequests(): Promise<void> {
  isWanted = true
  replaying ??= sendWhileWanted().finally(() => (replaying = undefined))
  return replaying
}

/** Settles when nothing is being sent from the queue: what is read before that lacks those writes. */
export async function replayDone(): Promise<void> {
  await replaying
}

async function sendWhileWanted(): Promise<void> {
  while (isWanted) {
    isWanted = false
    // oxlint-disable-next-line no-await-in-loop -- one round after the other
    await sendAll()
  }
}

async function sendAll(): Promise<void> {
  const network = useNetworkStore()
  for (const request of network.storedRequests.slice()) {
    if (network.isOffline) return
    if (!isOurs(request)) continue
    if (!(await send(request))) return
    network.removeRequest(request.id)
  }
}

function isOurs({ user, portal }: StoredRequest): boolean {
  const { token, userId } = useAuthStore()
  return token !== '' && user === String(userId) && portal === usePlatformStore().baseUrl
}

/** Whether the portal has answered. */
async function send({ action, query }: StoredRequest): Promise<boolean> {
  const run = await findAction(action).catch(() => null)
  // The code of the action couldn't be loaded: later. An action that is gone never comes back.
  if (run === null) return false
  if (!run) return true
  try {
    await run(query)
    return true
  } catch (error) {
    const isDone = isAnswered(error)
    // Nobody waits for it any more: without a word it would be lost.
    if (isDone) tellFailure(error)
    return isDone
  }
}

/** The session is over, or nothing stands behind the portal's address just now. */
const unread = [401, 502, 503]

/** A fault of our own code counts as an answer: trying again would block the queue for good. */
function isAnswered(error: unknown): boolean {
  if (isCancel(error)) return false
  return (
    !isHttpError(error) || (error.response !== undefined && !unread.includes(error.response.status))
  )
}
