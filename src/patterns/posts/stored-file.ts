import type { FileItem } from '@/ui/files/file'

/** An uploaded file in the portal's answer. Pictures may have a preview only. */
export type StoredFile = Pick<FileItem, 'id'> &
  Partial<FileItem> & { preview?: string; image?: string }

/** Converts it for the tiles of a form. */
export function fileOf({ preview, image, ...file }: StoredFile): FileItem {
  const small = preview || file.preview_image
  return { name: '', size: 0, link: image ?? small ?? '', ...file, preview_image: small ?? image }
}
