import { formatNumber, t } from '@/core/texts'

/** A file as the portal describes it. */
export interface FileItem {
  id: number | string
  /** With its extension. */
  name: string
  /** What the PDF screen is headed with. */
  title?: string
  link: string
  /** Without the dot; read from the link when it is missing. */
  ext?: string
  /** In bytes. */
  size: number
  /** A small picture of it, if the portal has made one. */
  preview_image?: string | null
  /** The portal doesn't let it be downloaded. */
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

/** In lower case and without the dot; empty for a file that tells none. */
export function fileExtension({ ext, link = '' }: Typed): string {
  if (ext) return ext.toLowerCase()
  const [path = ''] = link.split(/[?#]/)
  return path.slice(path.lastIndexOf('.') + 1).toLowerCase()
}

export function fileIconName(file: Typed): string {
  const extension = fileExtension(file)
  return Object.keys(icons).find((icon) => icons[icon]!.includes(extension)) ?? 'file'
}

/** The name and its ending, such as ".docx", which stays whole where a long name breaks. */
export const nameParts = ({ name, title = '' }: Partial<Pick<FileItem, 'name' | 'title'>>) =>
  (name || title).split(/(?=\.[^.]+$)/)

export function isImageFile(file: Typed): boolean {
  return pictures.includes(fileExtension(file))
}

/** Pictures of other kinds can only be shown by their preview. */
export function isViewableImage(file: Typed & Pick<FileItem, 'preview_image'>): boolean {
  return viewable.includes(fileExtension(file)) || (isImageFile(file) && !!file.preview_image)
}

/** The size in the units that people know: 10,4 МБ. */
export function fileSize({ size }: Pick<FileItem, 'size'>): string {
  // Some portals don't tell it.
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
