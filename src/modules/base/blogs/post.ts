import { entityTable, type Id } from '@/core/store/entities'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { Votes } from '@/patterns/likes/votes'
import type { PostAuthor } from '@/patterns/posts/author'
import type { FileItem } from '@/ui/files/file'
import type { PreviewImage } from '@/ui/media/picture'
import type { SearchTag } from '@/ui/tags/tag'

export interface BlogAuthor extends PostAuthor {
  id: Id
  /** How many posts there are by them. */
  posts: number
  /** The person follows them. */
  subscribed: boolean
}

/** A picture that the portal's image service gives out in any size. */
export interface BlogPicture extends Pick<PreviewImage, 'preview' | 'preview_image'> {
  id: Id
  name: string
}

export interface BlogGalleryPicture extends Pick<PreviewImage, 'preview' | 'preview_image'> {
  id: Id
  name?: string
  /** The full picture. */
  link: string
}

export interface BlogPost {
  id: Id
  /** HTML, as are the next two. */
  title: string
  summary: string
  text: string
  category: { id?: Id; title?: string } | null
  /** Some posts have none. */
  authorId: Id | null
  publicationDate: string
  publicationDateHasCome: boolean
  /** Its author hasn't hidden it. */
  active: boolean
  /** The person hasn't seen it yet. */
  new: boolean
  preview_image_object: BlogPicture | null
  wallpaper: BlogPicture | null
  gallery: BlogGalleryPicture[]
  files: FileItem[]
  tags: SearchTag[]
  votes: Votes
  comments: CommentsSummary
  views: number
  /** Read from the post's own call. */
  isFullRecord: boolean
  /** Out of sight until that is taken back or refused. */
  isDeleted: boolean
}

/** A post as the portal tells of it. */
export interface PortalBlogPost extends Partial<
  Omit<BlogPost, 'id' | 'authorId' | 'tags' | 'votes' | 'comments' | 'views' | 'isDeleted'>
> {
  id: Id
  author?: BlogAuthor | null
  /** Some answers call the name a title. */
  tags?: { id: Id; name?: string; title?: string }[]
  counters?: { votes?: Votes; comments?: CommentsSummary; views?: { views?: number } }
}

/** Every blog post that the app has seen. */
export const blogPosts = entityTable<BlogPost>('blogs', () => ({
  title: '',
  summary: '',
  text: '',
  category: null,
  authorId: null,
  publicationDate: '',
  publicationDateHasCome: true,
  active: true,
  new: false,
  preview_image_object: null,
  wallpaper: null,
  gallery: [],
  files: [],
  tags: [],
  votes: { count: 0, vote: 0 },
  comments: { count: 0, url: '' },
  views: 0,
  isFullRecord: false,
  isDeleted: false,
}))

/** Their authors: whoever follows one follows them in all of their posts. */
export const blogAuthors = entityTable<BlogAuthor>('blogs-authors', () => ({
  posts: 0,
  subscribed: false,
}))

/** What a list shortens or leaves empty stays as the post's own call has told it. */
const onlyInPost = {
  text: undefined,
  wallpaper: undefined,
  gallery: undefined,
  files: undefined,
  tags: undefined,
}

export function putBlogPosts(posts: readonly PortalBlogPost[]): void {
  blogAuthors.put(posts.flatMap(({ author }) => author ?? []))
  blogPosts.put(
    posts.map(({ author, tags, counters, ...post }) => ({
      ...post,
      authorId: author === undefined ? undefined : (author?.id ?? null),
      tags: tags?.map(named),
      votes: counters?.votes,
      comments: counters?.comments,
      views: counters?.views?.views,
      ...(!post.isFullRecord && blogPosts.get(post.id)?.isFullRecord && onlyInPost),
    })),
  )
}

export function named({ id, name, title }: { id: Id; name?: string; title?: string }): SearchTag {
  return { id, name: name || title || '' }
}

/** Everybody can read it. */
export function isLive({ publicationDateHasCome, active }: BlogPost): boolean {
  return publicationDateHasCome && active
}
