import { currentOwner } from '@/core/session/owner'
import { sameId, type Id } from '@/core/store/entities'
import { localTable } from '@/core/store/local-table'

/**
 * What somebody has sent off and the portal doesn't have yet, by a mark of the phone's own: a restart
 * finds it again, for this person only.
 */
export function unsentTable<T>(name: string) {
  const table = localTable<T>(`unsent.${name}`)
  const idOf = (mark: string) => `${currentOwner()} ${mark}`
  return {
    /** The oldest first, where marks begin with the time. */
    all: () => table.all().flatMap(([id, record]) => (id.startsWith(idOf('')) ? [record] : [])),
    get: (mark: string) => table.get(idOf(mark)),
    keep: (mark: string, record: T) => table.put(idOf(mark), record),
    forget: (mark: string) => table.remove(idOf(mark)),
  }
}

/** What is known of a sending that got no answer. */
export interface Tried {
  /** It may have arrived, though the answer was lost: after the record that was the newest one. */
  isTried?: boolean
  after?: Id | null
}

/** As which record it has arrived all the same: sent a second time it would stand there twice. */
export function arrivedAs<Item extends { id: Id }>(
  { isTried, after }: Tried,
  newestFirst: readonly Item[],
  isIt: (one: Item) => boolean,
): Item | undefined {
  const known = newestFirst.findIndex(({ id }) => sameId(id, after))
  const newer = after === null ? newestFirst : newestFirst.slice(0, Math.max(0, known))
  return isTried ? newer.find(isIt) : undefined
}
