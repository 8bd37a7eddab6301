import { currentUserId } from '@/core/session/auth'
import type { StoreAction } from '@/core/store/actions'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { findNew, type Ends } from './check-saved-in-list'
import { isStored, useNetworkStore, type StoredRequest } from './network'
import { enqueue } from './enqueue'
import { replayQueue } from './replay'
import { hasSameContent } from './same-words'
import { sendOnce } from './send-once'
import { dropUnanswered, unansweredWrite } from './unanswered'

/** What its writer gives a message or a comment. */
interface Words {
  text: string
  files: { id: Id }[]
}
/** Until the portal has given it one, the id of its request stands for its own. */
type Written = Words & { localId: string }

/** The same on the portal. */
interface Arrived {
  id: Id
  author?: { id?: Id | null } | null
  text?: string | null
  files?: { id: Id }[] | null
}

/**
 * Sends what stands in its place at once, as a message in its chat: `waitingRequests(action)` shows it
 * until the portal has it. The writes of a queue go out in their order and wait for no other queue's. One
 * that is refused stays, and its writer sends it again or gives it up. Settles after the first try.
 */
export async function sendInQueue<Payload extends Written>(
  queue: string,
  action: StoreAction<Payload>,
  payload: Omit<Payload, 'localId'>,
): Promise<void> {
  const id = `${Date.now()}-${Math.random().toString(36).slice(2)}`
  enqueue(action as StoreAction, { ...payload, localId: id }, { queue, id })
  const { isOffline, storedRequests } = useNetworkStore()
  if (isOffline) {
    const lasts = storedRequests.some((one) => one.id === id && isStored(one))
    const message = t(`services.sendQuery.${lasts ? 'error_message_set' : 'unkept'}`)
    void showToast({ message, duration: lasts ? 2000 : 5000 })
  }
  await replayQueue(queue)
}

export const hasFailed = ({ triedSince, state }: StoredRequest) =>
  triedSince !== undefined || state === 'refused'

export async function sendAgain({ id, queue = '' }: StoredRequest): Promise<void> {
  useNetworkStore().changeRequest(id, { triedSince: undefined, state: 'resent' })
  await replayQueue(queue)
}

export function discardRequest({ id }: StoredRequest): void {
  useNetworkStore().removeRequest(id)
  dropUnanswered(id)
}

const isSent = (sent: Words) => (one: Arrived) =>
  sameId(one.author?.id, currentUserId()) && hasSameContent(one, sent)

/** `sendOnce` for the action of a queue, whose writes get a place in a list. */
export async function sendToList<Item extends Arrived>(
  { localId, text, files }: Written,
  {
    cached,
    ends,
    find = async (before, isIt) => findNew(await ends(), before, isIt),
    write,
    take,
  }: {
    /** The ids of the list, where it is on the screen anyway. */
    cached?: readonly Id[]
    ends: () => Promise<Ends<Item>>
    /** Where it may stand elsewhere, too: `findSent`. */
    find?: (
      before: readonly Id[],
      isIt: (one: Item) => boolean,
      since: number,
    ) => Promise<Item | undefined>
    write: () => Promise<Item | null | undefined>
    /** Puts it where it stood until now. */
    take: (arrived: Item) => void
  },
): Promise<void> {
  const arrived = await sendOnce<Item, readonly Id[]>(localId, {
    content: { text, files },
    isRepeated: true,
    before: async () => cached ?? (await ends()).flat().map(({ id }) => id),
    write,
    find: (before, since) => find(before, isSent({ text, files }), since),
  })
  take(arrived)
  useNetworkStore().removeRequest(localId)
}

/** What seemed lost, or whose answer is still to come, and stands in its list all the same. */
export function discardArrived(
  requests: readonly StoredRequest<Written>[],
  ends: Ends<Arrived>,
): void {
  for (const request of requests) {
    const { before } = unansweredWrite(request.id) ?? {}
    if (before && findNew(ends, before as Id[], isSent(request.query))) discardRequest(request)
  }
}
