import { entityTable, type Id } from '@/core/store/entities'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { Votes } from '@/patterns/likes/votes'
import type { PostAuthor } from '@/patterns/posts/author'
import type { FileItem } from '@/ui/files/file'
import type { PreviewImage } from '@/ui/media/picture'
import type { SearchTag } from '@/ui/tags/tag'

export interface BlogAuthor extends PostAuthor {
  id: Id
  /** Number of posts. */
  posts: number
  /** The user follows the author. */
  subscribed: boolean
}

/** A picture of the portal's image service, available in any size. */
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
  /** Null if the post has none. */
  authorId: Id | null
  publicationDate: string
  publicationDateHasCome: boolean
  /** Not hidden by its author. */
  active: boolean
  /** The user hasn't seen it yet. */
  new: boolean
  preview_image_object: BlogPicture | null
  wallpaper: BlogPicture | null
  gallery: BlogGalleryPicture[]
  files: FileItem[]
  tags: SearchTag[]
  votes: Votes
  comments: CommentsSummary
  views: number
  /** Loaded by the post's own call, not from a list. */
  isFullRecord: boolean
  /** Hidden until the deletion is undone or refused. */
  isDeleted: boolean
}

/** A post as the portal sends it. */
export interface PortalBlogPost extends Partial<
  Omit<BlogPost, 'id' | 'authorId' | 'tags' | 'votes' | 'comments' | 'views' | 'isDeleted'>
> {
  id: Id
  author?: BlogAuthor | null
  /** Some answers have `title` instead of `name`. */
  tags?: { id: Id; name?: string; title?: string }[]
  counters?: { votes?: Votes; comments?: CommentsSummary; views?: { views?: number } }
}

/** All loaded blog posts. */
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

/** Authors, shared by all of their posts. */
export const blogAuthors = entityTable<BlogAuthor>('blogs-authors', () => ({
  posts: 0,
  subscribed: false,
}))

/** Fields that lists shorten or leave out. Their full values aren't overwritten. */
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
      tags: tags?.map(toTag),
      votes: counters?.votes,
      comments: counters?.comments,
      views: counters?.views?.views,
      ...(!post.isFullRecord && blogPosts.get(post.id)?.isFullRecord && onlyInPost),
    })),
  )
}

/** Keeps the other fields: a search by the tag sends its name as the portal wrote it. */
export function toTag<Tag extends { id: Id; name?: string; title?: string }>(tag: Tag): SearchTag {
  return { ...tag, name: tag.name || tag.title || '' }
}

/** Whether everybody can read it. */
export function isLive({ publicationDateHasCome, active }: BlogPost): boolean {
  return publicationDateHasCome && active
}
