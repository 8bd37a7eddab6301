import { usePlatformStore } from '@/core/portal/platform'
import { entityTable, type Id } from '@/core/store/entities'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { MessagePicture } from '@/patterns/composer/compose'
import type { Votes } from '@/patterns/likes/votes'
import type { PostAuthor } from '@/patterns/posts/author'
import type { FileItem } from '@/ui/files/file'

export interface PulsePost {
  id: Id
  author: PostAuthor
  publicationDate: string
  /** Edited after its publication. */
  modified: boolean
  pinned: boolean
  /** The user has reported it. */
  complained: boolean
  editable: boolean
  /** HTML. */
  text: string
  images: MessagePicture[]
  /** Addresses of video players. */
  videos: string[]
  files: FileItem[]
  comments: CommentsSummary
  votes: Votes
  views: number
  /** Hidden until the deletion is undone or refused. */
  isDeleted: boolean
}

/** A post as the portal sends it. */
export interface PortalPulsePost extends Partial<
  Omit<PulsePost, 'id' | 'comments' | 'views' | 'isDeleted'>
> {
  id: Id
  comments?: number
  views?: { views?: number }
}

/** All loaded pulse posts. */
export const pulsePosts = entityTable<PulsePost>('pulse', () => ({
  author: {},
  publicationDate: '',
  modified: false,
  pinned: false,
  complained: false,
  editable: true,
  text: '',
  images: [],
  videos: [],
  files: [],
  comments: { count: 0, url: '' },
  votes: { count: 0, vote: 0 },
  views: 0,
  isDeleted: false,
}))

/** Address of the post on the portal. It opens the app where that is installed. */
export const portalAddress = (id: Id) => `${usePlatformStore().baseUrl}/pulse/pulse/item/${id}`

export function putPulsePosts(posts: readonly PortalPulsePost[]): void {
  pulsePosts.put(
    posts.map(({ comments, views, ...post }) => ({
      ...post,
      comments: comments === undefined ? undefined : summary(post, comments),
      views: views?.views,
    })),
  )
}

/** Likes and comments have the same `model`. */
function summary({ id, votes }: PortalPulsePost, count: number): CommentsSummary {
  return { id, model: votes?.model || 'pulse/pulse', count, url: portalAddress(id) }
}
