import { currentOwner } from '@/core/session/owner'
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
