import { withLock } from '@/core/lock'
import { ChunkLoadError } from '@/core/reload'
import { coalesce } from '@/core/serial-queue'
import { accountKey } from '@/core/session/account-key'
import { backoff } from './backoff'
import { useNetworkStore } from './network'
import { awaited } from './outcomes'
import { showRefusals } from './refused'
import { ownRequests, requestsToSend } from './waiting'

let replayed: Promise<unknown> = Promise.resolve()
/** Later requests wait for the queued writes, or they would miss them: at most two seconds, as a write may hang. */
export const replayDone = () => replayed

/**
 * Sends the queued writes, each queue in order. Writes that couldn't be sent are tried again, after growing pauses
 * and whenever the app comes to the foreground.
 */
export async function replayStoredRequests(): Promise<void> {
  showRefusals(accountKey())
  const names = new Set(ownRequests().map(({ queue }) => queue))
  const sent = Promise.all([...names].map(replayQueue))
  const timeout = new Promise<void>((resolve) => setTimeout(resolve, 2000))
  replayed = Promise.race([sent, timeout]).catch(() => {})
  await sent
}

const queues = new Map<string, () => Promise<void>>()

/**
 * Sends one queue. A store's action calls it for its own, `replayQueue(this.$id)`, before a write after which the
 * portal would refuse what waits there; some may still wait afterwards. A queued action can't: it would wait for itself.
 */
export async function replayQueue(name: string): Promise<void> {
  const replay = queues.get(name) ?? newQueue(name)
  queues.set(name, replay)
  await replay()
}

function newQueue(name: string): () => Promise<void> {
  /** Without messages and comments, which show in their place, and writes whose screen waits for the answer. */
  const countLate = () =>
    requestsToSend(name).filter(({ id, isShown }) => !isShown && !awaited.has(id)).length
  const send = coalesce(async () => {
    const late = countLate()
    await withLock(`offline-queue/${name}`, () => loadAndSend(name))
    if (countLate() < late) useNetworkStore().lateWrites += 1
  })
  const hasRequests = () => !useNetworkStore().isOffline && requestsToSend(name).length > 0
  // The author of a message waits for it.
  const isShown = ownRequests().some((request) => request.queue === name && request.isShown)
  const longest = isShown ? 60_000 : 60 * 60_000
  const retry = backoff({ first: 5000, longest })

  async function replay(): Promise<void> {
    if (hasRequests()) await send()
    if (hasRequests()) retry.again(replay)
  }
  return () => {
    retry.stop()
    retry.reset()
    return replay()
  }
}

/** Loads the code when there is something to send. If that fails, the next round tries again. */
async function loadAndSend(queue: string): Promise<void> {
  const round = await import('./round').catch((error: unknown) => {
    // Only a reload helps: the user is asked.
    if (error instanceof ChunkLoadError) throw error
  })
  await round?.sendAll(queue)
}
