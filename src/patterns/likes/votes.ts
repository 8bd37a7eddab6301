import { isQueued } from '@/core/offline/offline-error'
import { isNotFound } from '@/core/portal/http'
import { recordPlaces, sameId, type Id } from '@/core/store/entities'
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

type Place = Pick<OptimisticRecords<Liked>, 'change'>

const isLiked = (record: object): record is Liked => 'votes' in record && Boolean(record.votes)

/** The same item as home, a feed and a page of its own each keep it. */
function twinsOf({ model, id }: Votes, own: object): [Place, Liked][] {
  if (!model || id === undefined) return []
  return [...recordPlaces].flatMap((place) =>
    (place as object) === own
      ? []
      : place
          .all()
          .filter(isLiked)
          .filter(({ votes }) => votes.model === model && sameId(votes.id, id))
          .map((twin): [Place, Liked] => [place as Place, twin]),
  )
}

/**
 * A like given or taken back: it shows at once wherever the item stands and is reverted when refused.
 * `send` through `sendQuery('set', …)`; what the portal answers of the votes counts.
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
  let settle = (_votes: Votes | Promise<Votes>) => {}
  const settled = new Promise<Votes>((resolve) => (settle = resolve))
  settled.catch(() => {})
  for (const [place, twin] of twinsOf(votes, table)) {
    void place.change(
      twin.id!,
      { votes: wanted },
      () => settled,
      (final) => ({ votes: final }),
    )
  }
  return table.change(
    id,
    { votes: wanted } as Partial<T>,
    () => {
      const sent = send(wanted)
      sent.then(
        (answer) => settle({ ...wanted, ...countsIn(answer) }),
        // Everywhere it waits for the same write, or is gone.
        (error) => settle(isQueued(error) || isNotFound(error) ? Promise.reject(error) : votes),
      )
      return sent
    },
    (answer) => ({ votes: { ...wanted, ...countsIn(answer) } }) as Partial<T>,
  )
}

/** Some calls answer with the new votes, others with something else or nothing. */
function countsIn(answer: unknown): Partial<Votes> {
  const { count, vote } = Object(answer) as Partial<Votes>
  return typeof count === 'number' && vote !== undefined ? { count, vote } : {}
}
