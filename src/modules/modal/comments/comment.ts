import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, type Id } from '@/core/store/entities'
import { secondsOf } from '@/core/texts/dates'
import type { Votes } from '@/patterns/likes/votes'
import type { FileItem } from '@/ui/files/file'

interface CommentAuthor {
  id?: Id | null
  name?: string
  firstName?: string
  avatar?: UserAvatar
  deleted?: boolean
}

export interface CommentContent {
  /** HTML. */
  text: string
  files: FileItem[]
}

export interface Comment extends CommentContent {
  /** Equals `localId` until the portal has confirmed the comment. */
  id: Id
  /** Set for comments written on this phone. The key of their row, which stays when `id` changes. */
  localId: string
  author: CommentAuthor
  /** Unix time in seconds. */
  publicationDate: number
  modified: boolean
  votes: Votes
  /** The user has complained about it. */
  complained: boolean
  editable: boolean
  type: string
  /** 'unkept': waits for the network, but couldn't be stored and is lost when the app closes. */
  state: 'delivered' | 'sending' | 'waiting' | 'unkept' | 'failed'
  /** Hidden. Shows again if the user undoes the deletion or the portal refuses it. */
  isDeleted: boolean
}

export interface PortalComment {
  id: Id
  author?: CommentAuthor | null
  publicationDate: number | string
  modified?: boolean
  text?: string | null
  files?: FileItem[] | null
  votes?: Votes | null
  complained?: boolean
  isComplainedByCurrentUser?: boolean
  editable?: boolean
  type?: string | null
}

export const blankComment = (): Omit<Comment, 'id'> => ({
  localId: '',
  author: {},
  publicationDate: 0,
  modified: false,
  text: '',
  files: [],
  votes: { count: 0, vote: 0 },
  complained: false,
  editable: true,
  type: '',
  state: 'delivered',
  isDeleted: false,
})
export const comments = entityTable<Comment>('comments', blankComment)

export function readComment(
  comment: PortalComment,
): Partial<Comment> & Pick<Comment, 'id' | 'publicationDate'> {
  return {
    id: comment.id,
    author: comment.author ?? {},
    publicationDate: secondsOf(comment.publicationDate),
    modified: Boolean(comment.modified),
    text: comment.text ?? '',
    files: comment.files ?? [],
    votes: comment.votes ?? { count: 0, vote: 0 },
    complained: Boolean(comment.complained || comment.isComplainedByCurrentUser),
    editable: comment.editable !== false,
    type: comment.type ?? '',
  }
}

export const isSticker = ({ type }: Pick<Comment, 'type'>) => type === 'sticker'
