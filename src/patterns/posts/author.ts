import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'

/** The author of a post. Some answers have a full `name`, others first and last name. */
export interface PostAuthor {
  id?: Id
  name?: string
  firstName?: string
  lastName?: string
  avatar?: UserAvatar
  /** The account was deleted: no name and no profile. */
  deleted?: boolean
}

export function authorName({ name, firstName, lastName }: PostAuthor): string {
  return name || [firstName, lastName].filter(Boolean).join(' ')
}
