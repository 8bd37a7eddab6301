import { currentUserId } from '@/core/session/auth'
import type { StoreAction } from '@/core/store/actions'
import { sameId, type Id } from '@/core/store/entities'
import { findNew, type Ends } from './check-saved-in-list'
import { useNetworkStore, type StoredRequest } from './network'
import { enqueue } from './enqueue'
import { replayQueue } from './replay'
import { hasSameContent } from './same-words'
import { sendOnce } from './send-once'
import { showQueued } from './show-queued'
import { dropUnanswered, unansweredWrite } from './unanswered'

/** A message or comment as it is written. */
interface Content {
  text: string
  files: { id: Id }[]
}
/** `localId`: the id of its request, until the portal has given it one. */
type UnsentItem = Content & { localId: string }

/** A message or comment of the portal. */
interface SavedItem {
  id: Id
  author?: { id?: Id | null } | null
  text?: string | null
  files?: { id: Id }[] | null
}

/**
 * Sends a message or comment that shows in its place at once: `waitingRequests(action)` gives those that the
 * portal doesn't have yet. Each queue is sent in order, without waiting for other queues. A refused write stays
 * until its author sends it again or discards it. Settles after the first try.
 */
export async function sendInQueue<Payload extends UnsentItem>(
  queue: string,
  action: StoreAction<Payload>,
  payload: Omit<Payload, 'localId'>,
): Promise<void> {
  const id = `${Date.now()}-${Math.random().toString(36).slice(2)}`
  const content = { ...payload, localId: id }
  const request = enqueue(action as StoreAction, content, { queue, id, isShown: true })
  if (request && useNetworkStore().isOffline) showQueued(request)
  await replayQueue(queue)
}

export const hasFailed = ({ triedSince, state }: StoredRequest) =>
  triedSince !== undefined || state === 'refused'

export async function sendAgain({ id, queue }: StoredRequest): Promise<void> {
  useNetworkStore().changeRequest(id, { triedSince: undefined, state: 'resent' })
  await replayQueue(queue)
}

export function discardRequest({ id }: StoredRequest): void {
  useNetworkStore().removeRequest(id)
  dropUnanswered(id)
}

const isCopyOf = (sent: Content) => (item: SavedItem) =>
  sameId(item.author?.id, currentUserId()) && hasSameContent(item, sent)

/** `sendOnce` for the action that `sendInQueue` runs. */
export async function sendToList<Item extends SavedItem>(
  { localId, text, files }: UnsentItem,
  {
    cached,
    ends,
    find = async (before, isSame) => findNew(await ends(), before, isSame),
    write,
    take,
  }: {
    /** The ids of the list, if it is loaded. */
    cached?: readonly Id[]
    ends: () => Promise<Ends<Item>>
    /** For lists in which a new item may stand anywhere: `findSent`. */
    find?: (
      before: readonly Id[],
      isSame: (item: Item) => boolean,
      since: number,
    ) => Promise<Item | undefined>
    write: () => Promise<Item | null | undefined>
    /** Shows it in place of the unsent item. */
    take: (saved: Item) => void
  },
): Promise<void> {
  const saved = await sendOnce<Item, readonly Id[]>(localId, {
    content: { text, files },
    isRepeated: true,
    before: async () => cached ?? (await ends()).flat().map(({ id }) => id),
    write,
    find: (before, since) => find(before, isCopyOf({ text, files }), since),
  })
  take(saved)
  useNetworkStore().removeRequest(localId)
}

/** Discards requests whose items are in the list already, though no answer has come. */
export function discardArrived(
  requests: readonly StoredRequest<UnsentItem>[],
  ends: Ends<SavedItem>,
): void {
  for (const request of requests) {
    const { before } = unansweredWrite(request.id) ?? {}
    // Its unanswered write stays: a window that is sending it may queue it again, and looks it up then.
    if (before && findNew(ends, before as Id[], isCopyOf(request.query)))
      useNetworkStore().removeRequest(request.id)
  }
}
