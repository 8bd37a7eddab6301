import { withLock } from '@/core/lock'
import { ChunkLoadError } from '@/core/reload'
import { backoff } from './backoff'
import { useNetworkStore } from './network'
import { ownRequests, requestsToSend } from './waiting'

/**
 * Sends the queued writes, each queue in order. Writes that couldn't be sent are tried again, after growing pauses
 * and whenever the app comes to the foreground.
 */
export async function replayStoredRequests(): Promise<void> {
  const names = new Set(ownRequests().map(({ queue = '' }) => queue))
  await Promise.all([...names].map(replayQueue))
}

const queues = new Map<string, () => Promise<void>>()

export async function replayQueue(name: string): Promise<void> {
  const replay = queues.get(name) ?? newQueue(name)
  queues.set(name, replay)
  await replay()
}

function newQueue(name: string): () => Promise<void> {
  let replaying: Promise<void> | undefined
  /** Another round was asked for since this one began: the network is back, or a user has signed in. */
  let isWanted = false
  const retry = backoff({ first: 5000, longest: name ? 60_000 : 60 * 60_000 })
  const hasRequests = () => !useNetworkStore().isOffline && requestsToSend(name).length > 0

  async function replay(): Promise<void> {
    isWanted = true
    if (!replaying) {
      replaying = sendWhileWanted().finally(() => (replaying = undefined))
      if (!name) delayReads(replaying)
    }
    return replaying
  }

  async function sendWhileWanted(): Promise<void> {
    while (isWanted && hasRequests()) {
      isWanted = false
      await withLock(`offline-queue${name}`, () => sendAll(name))
    }
    if (hasRequests()) retry.again(replay)
  }

  return () => {
    retry.stop()
    retry.reset()
    return replay()
  }
}

/** Loads its code when there is something to send. If that fails, the next round tries again. */
async function sendAll(queue: string): Promise<void> {
  const round = await import('./round').catch((error: unknown) => {
    if (error instanceof ChunkLoadError) throw error
  })
  await round?.sendAll(queue)
}

let queueSent: Promise<unknown> = Promise.resolve()

function delayReads(replaying: Promise<void>): void {
  const timeout = new Promise<void>((resolve) => setTimeout(resolve, 2000))
  queueSent = Promise.race([replaying, timeout]).catch(() => {})
}

/** Reads wait for the queue, or they would lack its writes: at most two seconds, as a write may hang. */
export async function replayDone(): Promise<void> {
  await queueSent
}
