import { isNotFound } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { emptyList, type ListItem, type Paged } from '../lists/paged'

/**
 * Error handler for loading a record: if the portal no longer has it, it is removed from its table, and so
 * from all lists. `ownList`, a list that belongs to the record, is emptied.
 */
export function removeGone<Item extends ListItem>(
  table: { remove: (id: Id) => void } | undefined,
  id: Id,
  ownList?: Paged<Item>,
) {
  return (error: unknown): never => {
    if (isNotFound(error)) {
      table?.remove(id)
      if (ownList) Object.assign(ownList, emptyList())
    }
    throw error
  }
}
