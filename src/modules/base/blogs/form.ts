import { prefixContentUrls } from '@/core/html/content'
import { plainLines, plainText, withMarkup } from '@/core/html/text'
import { asSent } from '@/core/portal/answer'
import { getImageUrl } from '@/core/portal/image'
import { usePlatformStore } from '@/core/portal/platform'
import type { Id } from '@/core/store/entities'
import { parseDay } from '@/core/texts'
import { shownFormat } from '@/ui/dates/date-text'
import type { FileItem } from '@/ui/files/file'
import type { SelectOption } from '@/ui/selects/option'
import type { SearchTag } from '@/ui/tags/tag'
import type { BlogGalleryPicture, BlogPicture, BlogPost } from './post'

/** The fields of the editor. */
export interface BlogPostForm {
  title: string
  summary: string
  category: Id | null
  /** HTML. */
  text: string
  /** This and the next one have one picture at most. */
  preview: FileItem[]
  wallpaper: FileItem[]
  gallery: FileItem[]
  files: FileItem[]
  /** In the portal's time zone, in the date field's format. */
  publicationDate: string
  tags: SelectOption[]
  /** Visible to others. */
  active: boolean
}

/** The fields sent to the portal, without null ones. */
export interface SentBlogPost {
  title: string
  summary: string
  category: Id | null
  text: string
  preview_image: Id | null
  wallpaper: Id | null
  gallery: Id[]
  files: Id[]
  publicationDate: string | null
  tags: Id[]
  active: true | null
}

export const emptyForm = (): BlogPostForm => ({
  title: '',
  summary: '',
  category: null,
  text: '',
  preview: [],
  wallpaper: [],
  gallery: [],
  files: [],
  publicationDate: '',
  tags: [],
  active: true,
})

export function formOf(post: BlogPost): BlogPostForm {
  const { title, summary, text, category, publicationDate, active } = post
  const { baseUrl } = usePlatformStore()
  return {
    title,
    summary: plainLines(summary),
    category: category?.id ?? null,
    text: prefixContentUrls(text, baseUrl),
    preview: picture(post.preview_image_object),
    wallpaper: picture(post.wallpaper),
    gallery: post.gallery.flatMap(picture),
    files: [...post.files],
    publicationDate: publicationDate ? parseDay(publicationDate).format(shownFormat(true)) : '',
    tags: post.tags.map(tagOption),
    active,
  }
}

/** A picture as a file of the form. */
function picture(record: BlogPicture | BlogGalleryPicture | null): FileItem[] {
  if (!record) return []
  const { id, name = '', preview, preview_image } = record
  const image = name ? getImageUrl({ ...record, name }, { width: 264, height: 216 }) : null
  const link = 'link' in record ? record.link : (image ?? '')
  return [{ id, name, size: 0, link, preview_image: preview || preview_image || image || link }]
}

export const tagOption = ({ id, name }: SearchTag): SelectOption => ({
  value: id,
  title: name,
  isText: true,
})

const idsOf = (records: { id: Id }[]) => records.map(({ id }) => id)

/** `before` is the post that is edited. */
export function sentForm(form: BlogPostForm, before?: BlogPost): SentBlogPost {
  const { title, summary, text, category, publicationDate, active } = form
  return {
    title: before?.title === title ? asSent(before, 'title') : title,
    summary: withMarkup(summary, before?.summary),
    category: category || null,
    text,
    preview_image: form.preview[0]?.id ?? null,
    wallpaper: form.wallpaper[0]?.id ?? null,
    gallery: idsOf(form.gallery),
    files: idsOf(form.files),
    publicationDate: publicationDate || null,
    tags: form.tags.flatMap(({ value }) => value ?? []),
    active: active || null,
  }
}

/** A text may have only pictures or videos. */
export function isComplete({ title, summary, text }: BlogPostForm): boolean {
  const hasText = plainText(text).trim() !== '' || /<(img|iframe|video)\b/i.test(text)
  return title.trim() !== '' && summary.trim() !== '' && hasText
}
