import { asSent } from '@/core/portal/answer'
import { entityTable, type Id } from '@/core/store/entities'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { Votes } from '@/patterns/likes/votes'
import type { PostAuthor } from '@/patterns/posts/author'
import type { FileItem } from '@/ui/files/file'
import type { UserSummary } from '@/ui/people/person'

/** A picture of the portal. */
export interface CommunityImage {
  id: Id
  image: string
  preview?: string
  preview_image?: string
}

export interface CommunityPerson extends UserSummary {
  /** Job title. */
  post?: string
}

export interface Community {
  id: Id
  /** HTML, as are the next two. */
  title: string
  summary: string
  description: string
  membersCount: number
  previewImage: CommunityImage | null
  wallpaperImage: CommunityImage | null
  /** The user has seen all its posts. */
  hasBeenViewedContent: boolean
  leader: Partial<CommunityPerson>
  isUserCommunityMember: boolean
  /** The user may write posts. */
  canCreate: boolean
}

export const communities = entityTable<Community>('community', () => ({
  title: '',
  summary: '',
  description: '',
  membersCount: 0,
  previewImage: null,
  wallpaperImage: null,
  hasBeenViewedContent: false,
  leader: {},
  isUserCommunityMember: false,
  canCreate: false,
}))

export interface CommunityPost {
  id: Id
  /** The community of the post. */
  community: { id: Id; title?: string } | null
  /** "record"; an "event" opens on the portal. */
  type: string
  url: string
  author: PostAuthor & Pick<CommunityPerson, 'post' | 'email'>
  /** HTML, as are the next two. */
  title: string
  summary: string
  description: string
  previewImage: CommunityImage | null
  wallpaperImage: CommunityImage | null
  images: CommunityImage[]
  files: FileItem[]
  publishedDate: string
  canEdit: boolean
  hasBeenViewed: boolean
  comments: CommentsSummary
  votes: Votes
  views: number
  /** Loaded by the post's own call. Lists may have neither text nor pictures. */
  isFullRecord: boolean
  /** Hidden until the deletion is undone or refused. */
  isDeleted: boolean
}

export const communityPosts = entityTable<CommunityPost>('community-post', () => ({
  community: null,
  type: 'record',
  url: '',
  author: {},
  title: '',
  summary: '',
  description: '',
  previewImage: null,
  wallpaperImage: null,
  images: [],
  files: [],
  publishedDate: '',
  canEdit: false,
  hasBeenViewed: false,
  comments: { count: 0, url: '' },
  votes: { count: 0, vote: 0 },
  views: 0,
  isFullRecord: false,
  isDeleted: false,
}))

/** A post as the portal sends it. An empty record may be null, a text or a list. */
export type PortalCommunityPost = { id: Id } & Partial<
  Omit<CommunityPost, 'id' | 'views' | 'isFullRecord' | 'isDeleted'> & { views: { views?: number } }
>

export type PortalCommunity = { id: Id } & Partial<Omit<Community, 'id'>>

/** Undefined if the answer lacks the picture; null if there is none. */
function readImage(sent: unknown): CommunityImage | null | undefined {
  if (sent === undefined) return undefined
  const image = Object(sent) as Partial<CommunityImage>
  return image.image || image.preview ? (image as CommunityImage) : null
}

const images = ({ previewImage, wallpaperImage }: PortalCommunity | PortalCommunityPost) => ({
  previewImage: readImage(previewImage),
  wallpaperImage: readImage(wallpaperImage),
})

export function putCommunities(sent: readonly PortalCommunity[]): void {
  communities.put(sent.map((community) => ({ ...community, ...images(community) })))
}

/** Fields that lists leave out. Their full values aren't overwritten. */
const onlyInPost = {
  description: undefined,
  images: undefined,
  files: undefined,
  wallpaperImage: undefined,
}

export function putCommunityPost(sent: PortalCommunityPost, isFullRecord: boolean): void {
  const { views, ...post } = sent
  communityPosts.put({
    ...post,
    title: asSent(sent, 'title'),
    ...images(sent),
    views: views?.views,
    ...(isFullRecord ? { isFullRecord } : communityPosts.get(sent.id)?.isFullRecord && onlyInPost),
  })
}

export const postAddress = (
  communityId: unknown,
  { id, type }: Pick<CommunityPost, 'id' | 'type'>,
) => `/community/${communityId}/${type || 'record'}/${id}`
