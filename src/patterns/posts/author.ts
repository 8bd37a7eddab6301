import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'

/** Whoever wrote a post; some of the portal's answers join the names, others don't. */
export interface PostAuthor {
  id?: Id
  name?: string
  firstName?: string
  lastName?: string
  avatar?: UserAvatar
  /** The account is gone: no name and no profile. */
  deleted?: boolean
}

export function authorName({ name, firstName, lastName }: PostAuthor): string {
  return name || [firstName, lastName].filter(Boolean).join(' ')
}
