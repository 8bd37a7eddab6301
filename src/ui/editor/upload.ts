import { Failure } from '@/core/failure'
import { usePlatformStore } from '@/core/portal/platform'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'

export type MediaKind = 'image' | 'media'

const megabyte = 1024 * 1024

export const sizeLimits: Record<MediaKind, { bytes: number; message: string }> = {
  image: { bytes: 10 * megabyte, message: 'editor.file_size_limit_10mb' },
  media: { bytes: 1024 * megabyte, message: 'editor.file_size_limit_1gb' },
}

interface Uploaded {
  real_link: string
}

/** Uploads a picture or video of a text and returns its address. */
export async function uploadMedia(file: File, options?: UploadOptions) {
  const data = await uploadForm<Uploaded[] | { file: Uploaded }>(
    '/api/tinymce/upload',
    { file },
    options,
  )
  const link = (Array.isArray(data) ? data[0] : data.file)?.real_link
  if (!link) throw new Failure('The portal has no such file')
  return link.startsWith('/') ? usePlatformStore().baseUrl + link : link
}
