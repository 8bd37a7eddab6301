import type { FileItem } from '@/ui/files/file'

/** An uploaded file as the portal keeps it; of pictures only the small one may be told. */
export type StoredFile = Pick<FileItem, 'id'> &
  Partial<FileItem> & { preview?: string; image?: string }

/** As the tiles of a form show it. */
export function fileOf({ preview, image, ...file }: StoredFile): FileItem {
  const small = preview || file.preview_image
  return { name: '', size: 0, link: image ?? small ?? '', ...file, preview_image: small ?? image }
}
