import type { serialQueue } from '@/core/serial-queue'
import { isUnanswered } from '@/core/portal/http'
import type { StoreAction } from '@/core/store/actions'
import { useNetworkStore } from './network'
import { isRetryable, isQueued, OfflineError } from './offline-error'
import { enqueue, randomId } from './enqueue'
import { replayStoredRequests } from './replay'
import { sentFromHere, waitingWrites } from './waiting'

export interface DurableOptions<Result> {
  /**
   * People see it as done before the portal has heard of it: a deletion that could be taken back, a
   * progress, a count. Out of sight, where the phone may end the app, it waits in the offline queue until
   * there is an answer, so the next start sends it. Only for what may arrive twice.
   */
  isDurable?: boolean
  /** It comes after older ones (`serialQueue()`), and is kept while it waits for them, too. */
  turn?: ReturnType<typeof serialQueue>
  /**
   * For answers that are kept in a draft and saved as they change: sends them now. The action itself sends
   * what the draft holds by then, so it waits only once, whatever has held them up.
   */
  now?: () => Promise<Result>
}

/** For each write on its way, what puts it into the queue: the app or the session may end before it arrives. */
const unfinished = new Set<() => boolean>()
export function keepUnfinished(): void {
  for (const keep of unfinished) keep()
}
document.addEventListener('visibilitychange', () => document.hidden && keepUnfinished())

/**
 * When somebody leaves for another page, an iPhone cuts off all calls at once but hides this page only when
 * the next one has loaded. A write that got no answer waits so long, in ms, before it counts as failed: if
 * the page is hidden meanwhile, the write is kept.
 */
const leaveTaking = 3000

/** Runs `send`, and keeps the write in the queue while nobody may be there to wait for its answer. */
export async function keepWhile<Result>(
  action: StoreAction,
  payload: unknown,
  { turn = (run) => run(), now }: DurableOptions<Result>,
  send: () => Promise<Result>,
): Promise<Result> {
  const id = randomId()
  let wasQueued = false
  let isForQueue = false
  const waits = () => waitingWrites(action).some((one) => isSame(one, payload))
  // With `now` one waiting write sends the whole draft; it is looked up anew, as it may have gone out since.
  const keep = () =>
    (now && waits()) || (wasQueued ||= enqueue(action, payload, { id }) !== undefined)
  sentFromHere.add(id)
  unfinished.add(keep)
  if (document.hidden) keep()
  try {
    return await turn(now ?? send)
  } catch (error) {
    if (!now && !wasQueued && isUnanswered(error))
      await new Promise((go) => setTimeout(go, leaveTaking))
    isForQueue = isRetryable(error) && !isQueued(error) && (now ? keep() : wasQueued)
    throw isForQueue ? new OfflineError('', true, id) : error
  } finally {
    unfinished.delete(keep)
    sentFromHere.delete(id)
    if (isForQueue) void replayStoredRequests()
    else useNetworkStore().removeRequest(id)
  }
}

const isSame = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)
