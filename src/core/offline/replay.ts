import { withLock } from '@/core/lock'
import { ChunkLoadError } from '@/core/reload'
import { backoff } from './backoff'
import { useNetworkStore } from './network'
import { ownRequests, requestsToSend } from './waiting'

/**
 * Sends the writes that were made offline, one after the other, so that two of the same thing arrive
 * in the order in which they were meant. What is left is tried again, with growing pauses and whenever
 * the user takes up the phone. Those of a queue wait for no others.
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
  /** Another round was asked for since this one began: the network is back, or somebody has signed in. */
  let isWanted = false
  const retry = backoff({ first: 5000, longest: name ? 60_000 : 60 * 60_000 })
  const isLeft = () => !useNetworkStore().isOffline && requestsToSend(name).length > 0

  async function replay(): Promise<void> {
    isWanted = true
    if (!replaying) {
      replaying = sendWhileWanted().finally(() => (replaying = undefined))
      if (!name) holdReads(replaying)
    }
    return replaying
  }

  async function sendWhileWanted(): Promise<void> {
    while (isWanted && isLeft()) {
      isWanted = false
      await withLock(`offline-queue${name}`, () => sendAll(name))
    }
    if (isLeft()) retry.again(replay)
  }

  return () => {
    retry.stop()
    retry.reset()
    return replay()
  }
}

/** Most starts have nothing to send, so the code comes with the first round, or a later one if it gets lost. */
async function sendAll(queue: string): Promise<void> {
  const round = await import('./round').catch((error: unknown) => {
    if (error instanceof ChunkLoadError) throw error
  })
  await round?.sendAll(queue)
}

let readsMayGo: Promise<unknown> = Promise.resolve()

function holdReads(replaying: Promise<void>): void {
  const longest = new Promise<void>((go) => setTimeout(go, 2000))
  readsMayGo = Promise.race([replaying, longest]).catch(() => {})
}

/** Reads wait for the queue, or they would lack its writes; for two seconds at most, in case one hangs. */
export async function replayDone(): Promise<void> {
  await readsMayGo
}
