import { t } from '@/core/texts'
import { tellFailure } from '@/core/portal/tell-failure'
import { usePlatformStore } from '@/core/portal/platform'
import { uploadForm, type UploadOptions } from '@/core/portal/upload'
import { followPicture } from './pasted'

export type MediaKind = 'image' | 'media'

const megabyte = 1024 * 1024

export const sizeLimits: Record<MediaKind, { bytes: number; message: string }> = {
  image: { bytes: 10 * megabyte, message: 'editor.file_size_limit_10mb' },
  media: { bytes: 1024 * megabyte, message: 'editor.file_size_limit_1gb' },
}

interface Uploaded {
  real_link: string
}

/** Gives a picture or video of a text to the portal. Resolves with its address. */
export async function uploadMedia(file: File, options?: UploadOptions) {
  const data = await uploadForm<Uploaded[] | { file: Uploaded }>(
    '/api/tinymce/upload',
    { file },
    options,
  )
  const link = (Array.isArray(data) ? data[0] : data.file)?.real_link
  if (!link) throw new Error('The portal has no such file')
  return link.startsWith('/') ? usePlatformStore().baseUrl + link : link
}

interface PastedPicture {
  blob: () => Blob
  filename: () => string
}

/** A picture pasted as such goes to the portal; the text keeps its address. */
export function uploadPasted(picture: PastedPicture): Promise<string> {
  const upload = sendPasted(picture)
  followPicture(upload)
  return upload
}

async function sendPasted(picture: PastedPicture): Promise<string> {
  const file = new File([picture.blob()], picture.filename(), { type: picture.blob().type })
  const { bytes, message } = sizeLimits.image
  const isTooLarge = file.size > bytes
  try {
    if (isTooLarge) throw new Error('The picture is too large')
    return await uploadMedia(file)
  } catch (error) {
    tellFailure(error, t(isTooLarge ? message : 'editor.upload_failed'))
    // The engine takes the picture out again.
    throw Object.assign(new Error('The picture stays out'), { remove: true })
  }
}
