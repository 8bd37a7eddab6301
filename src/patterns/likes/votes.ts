import { isQueued } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { isNotFound } from '@/core/portal/http'
import type { StoreAction } from '@/core/store/actions'
import { recordTables, sameId, type Id } from '@/core/store/entities'
import type { OptimisticRecords } from '@/core/store/optimistic'

/** The likes of an item. Most have the item's type and id, which the portal needs for a vote. */
export interface Votes {
  count: number
  /** The user's own vote: 1 or 0. */
  vote: number
  model?: string
  id?: Id
}

/** An item that can be liked. */
export interface Liked {
  id: Id | null
  votes: Votes
}

type Table = Pick<OptimisticRecords<Liked>, 'change'>

const isLiked = (record: object): record is Liked => 'votes' in record && Boolean(record.votes)

/** The same item in other tables: home, a feed and its own page each have a record of it. */
function copiesOf({ model, id }: Votes, table: object): [Table, Liked][] {
  if (!model || id === undefined) return []
  return [...recordTables].flatMap((other) =>
    (other as object) === table
      ? []
      : other
          .all()
          .filter(isLiked)
          .filter(({ votes }) => votes.model === model && sameId(votes.id, id))
          .map((copy): [Table, Liked] => [other as Table, copy]),
  )
}

/** Sends a like by a store's action. All likes share a queue: home and an item's own page use different stores. */
export const sendLike = <Vote extends object, Result>(
  action: StoreAction<Vote, Result>,
  vote: Vote,
): Promise<Result> =>
  sendQuery('set', action as StoreAction<object, Result>, vote, { queue: 'likes' })

/**
 * Gives or takes back a like. It shows at once wherever the item is shown and is reverted when the portal
 * refuses it. Call `sendLike` in `send`; the votes of its answer are shown then. `QvCounterVote`
 * is the button for it.
 */
export function toggleLike<T extends Liked>(
  table: Pick<OptimisticRecords<T>, 'change'>,
  { id, votes }: T,
  send: (votes: Votes) => Promise<unknown>,
): Promise<boolean> {
  if (id === null) return Promise.resolve(false)
  const vote = votes.vote ? 0 : 1
  const newVotes: Votes = { ...votes, vote, count: votes.count + (vote ? 1 : -1) }
  let settle = (_votes: Votes | Promise<Votes>) => {}
  const settled = new Promise<Votes>((resolve) => (settle = resolve))
  settled.catch(() => {})
  for (const [other, copy] of copiesOf(votes, table)) {
    void other.change(
      copy.id!,
      { votes: newVotes },
      () => settled,
      (final) => ({ votes: final }),
    )
  }
  return table.change(
    id,
    { votes: newVotes } as Partial<T>,
    () => {
      const sent = send(newVotes)
      sent.then(
        (answer) => settle({ ...newVotes, ...countsIn(answer) }),
        // The copies also wait for a queued vote, and are removed with their item. Other errors revert them.
        (error) => settle(isQueued(error) || isNotFound(error) ? Promise.reject(error) : votes),
      )
      return sent
    },
    (answer) => ({ votes: { ...newVotes, ...countsIn(answer) } }) as Partial<T>,
  )
}

/** Some endpoints answer with the new votes, others with something else or nothing. */
function countsIn(answer: unknown): Partial<Votes> {
  const { count, vote } = Object(answer) as Partial<Votes>
  return typeof count === 'number' && vote !== undefined ? { count, vote } : {}
}
