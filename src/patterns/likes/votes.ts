import type { Id } from '@/core/store/entities'
import type { OptimisticRecords } from '@/core/store/optimistic'

/** The likes of an item. Most carry the item's type and id, by which the portal takes the vote. */
export interface Votes {
  count: number
  /** The person's own: 1 or 0. */
  vote: number
  model?: string
  id?: Id
}

/** Whatever can be liked. */
export interface Liked {
  id: Id | null
  votes: Votes
}

/**
 * A like given or taken back: it shows at once in the record of an entity table and is reverted when
 * refused. `send` through `sendQuery('set', …)`; what the portal answers of the votes counts.
 * `QvCounterVote` is the button for it.
 */
export function toggleLike<T extends Liked>(
  table: Pick<OptimisticRecords<T>, 'change'>,
  { id, votes }: T,
  send: (votes: Votes) => Promise<unknown>,
): Promise<boolean> {
  if (id === null) return Promise.resolve(false)
  const vote = votes.vote ? 0 : 1
  const wanted: Votes = { ...votes, vote, count: votes.count + (vote ? 1 : -1) }
  return table.change(
    id,
    { votes: wanted } as Partial<T>,
    () => send(wanted),
    (answer) => ({ votes: { ...wanted, ...countsIn(answer) } }) as Partial<T>,
  )
}

/** Some calls answer with the new votes, others with something else or nothing. */
function countsIn(answer: unknown): Partial<Votes> {
  const { count, vote } = Object(answer) as Partial<Votes>
  return typeof count === 'number' && vote !== undefined ? { count, vote } : {}
}
