import { prefixContentUrls } from '@/core/html/content'
import { plainLines, plainText, withMarkup } from '@/core/html/text'
import { usePlatformStore } from '@/core/portal/platform'
import type { Id } from '@/core/store/entities'
import { fileOf } from '@/patterns/posts/stored-file'
import type { FileItem } from '@/ui/files/file'
import type { CommunityImage, CommunityPost } from './community'

/** The fields of the editor. */
export interface CommunityPostForm {
  title: string
  summary: string
  /** HTML. */
  text: string
  /** This and the next one have one picture at most. */
  preview: FileItem[]
  wallpaper: FileItem[]
  images: FileItem[]
  files: FileItem[]
}

export const emptyForm = (): CommunityPostForm => ({
  title: '',
  summary: '',
  text: '',
  preview: [],
  wallpaper: [],
  images: [],
  files: [],
})

export function formOf(post: CommunityPost): CommunityPostForm {
  const pictures = (...images: (CommunityImage | null)[]) =>
    images.flatMap((image) => (image ? fileOf(image) : []))
  return {
    title: post.title,
    summary: plainLines(post.summary),
    text: prefixContentUrls(post.description, usePlatformStore().baseUrl),
    preview: pictures(post.previewImage),
    wallpaper: pictures(post.wallpaperImage),
    images: pictures(...post.images),
    files: [...post.files],
  }
}

export const isComplete = ({ title, text }: CommunityPostForm) =>
  title !== '' && plainText(text).trim() !== ''

/** The portal expects the lists first. `before` is the post that is edited. */
export function sentForm(form: CommunityPostForm, before?: CommunityPost): FormData {
  const sent = new FormData()
  const add = (name: string, files: { id: Id }[]) => {
    for (const { id } of files) sent.append(name, String(id))
  }
  add('images[]', form.images)
  add('files[]', form.files)
  add('preview_image', form.preview)
  add('wallpaper', form.wallpaper)
  sent.append('title', form.title)
  sent.append('summary', withMarkup(form.summary, before?.summary))
  sent.append('text', form.text)
  return sent
}
