import { formatNumber, t } from '@/core/texts'

/** A file's record on the portal. */
export interface FileItem {
  id: number | string
  /** With its extension. */
  name: string
  /** Title of the PDF page. */
  title?: string
  link: string
  /** Without the dot; read from the link when it is missing. */
  ext?: string
  /** In bytes. */
  size: number
  /** A thumbnail, if the portal has made one. */
  preview_image?: string | null
  /** It can't be downloaded. */
  lockDownload?: boolean
}

const viewable = ['jpeg', 'jpg', 'png', 'gif']
const pictures = [...viewable, 'svg', 'psd', 'bmp']

const icons: Record<string, readonly string[]> = {
  docx: ['doc', 'docx'],
  'file-pdf': ['pdf'],
  'file-excel': ['xls', 'xlsx'],
  ppt: ['ppt', 'pptx'],
  'file-image': pictures,
  'file-video': ['mov', 'avi', 'mp4'],
  'file-music': ['mp3', 'wav', 'flac', 'wma', 'ogg'],
}

type Typed = Partial<Pick<FileItem, 'ext' | 'link'>>

/** In lower case, without the dot; may be empty. */
export function fileExtension({ ext, link = '' }: Typed): string {
  if (ext) return ext.toLowerCase()
  const [path = ''] = link.split(/[?#]/)
  return path.slice(path.lastIndexOf('.') + 1).toLowerCase()
}

export function fileIconName(file: Typed): string {
  const extension = fileExtension(file)
  return Object.keys(icons).find((icon) => icons[icon]!.includes(extension)) ?? 'file'
}

/** Splits a name before its extension, as ".docx". */
export const nameParts = ({ name, title = '' }: Partial<Pick<FileItem, 'name' | 'title'>>) =>
  (name || title).split(/(?=\.[^.]+$)/)

export function isImageFile(file: Typed): boolean {
  return pictures.includes(fileExtension(file))
}

/** Other kinds of pictures need a preview. */
export function isViewableImage(file: Typed & Pick<FileItem, 'preview_image'>): boolean {
  return viewable.includes(fileExtension(file)) || (isImageFile(file) && !!file.preview_image)
}

/** The size as text, as "10,4 МБ". */
export function fileSize({ size }: Pick<FileItem, 'size'>): string {
  // Some portals send no size.
  if (!size) return ''
  const { count, isMega } = sizeParts(size)
  return `${count} ${t(`components.qv-file.${isMega ? 'megabytes' : 'kilobytes'}_postfix`)}`
}

/** Thousands of bytes or millions, as phones count them and the language writes them. */
export function sizeParts(size: number): { count: string; isMega: boolean } {
  const isMega = size > 1_000_000
  const count = isMega
    ? formatNumber(Math.trunc(size / 100_000) / 10)
    : `${Math.trunc(size / 1000)}`
  return { count, isMega }
}
