import { isNotFound } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { emptyList, type ListItem, type Paged } from '../lists/paged'

/**
 * For a record's own call that fails: what the portal doesn't have any more leaves all lists, and takes
 * along what it held itself.
 */
export function removeGone<Item extends ListItem>(
  table: { remove: (id: Id) => void } | undefined,
  id: Id,
  held?: Paged<Item>,
) {
  return (error: unknown): never => {
    if (isNotFound(error)) {
      table?.remove(id)
      if (held) Object.assign(held, emptyList())
    }
    throw error
  }
}
