import { isHttpError } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'

export const isGone = (error: unknown) => isHttpError(error) && error.response?.status === 404

/** For a record's own call that fails: what the portal doesn't have any more leaves all lists. */
export function removeGone(table: { remove: (id: Id) => void } | undefined, id: Id) {
  return (error: unknown): never => {
    if (isGone(error)) table?.remove(id)
    throw error
  }
}
