import type { Id } from '@/core/store/entities'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import type { ArticleAuthor } from '@/ui/articles/QvArticleAuthor.vue'
import type { FileItem } from '@/ui/files/file'
import type { GalleryImage } from '@/ui/media/picture'
import type { SearchTag } from '@/ui/tags/tag'

/** Fields that all articles share: lessons, news … */
export interface Article {
  id: Id
  title: string
  /** HTML. */
  text: string
  preview_image: string
  wallpaper: string
  publicationDate: string
  category: { title?: string }
  author: Partial<ArticleAuthor>
  gallery: GalleryImage[]
  files: FileItem[]
  tags: SearchTag[]
  links: MaterialLink[]
  comments: CommentsSummary
  votes: { count: number; vote: number }
}

/** Defaults of an article's fields. */
export const emptyArticle = (): Omit<Article, 'id'> => ({
  title: '',
  text: '',
  preview_image: '',
  wallpaper: '',
  publicationDate: '',
  category: {},
  author: {},
  gallery: [],
  files: [],
  tags: [],
  links: [],
  comments: { count: 0, url: '' },
  votes: { count: 0, vote: 0 },
})
