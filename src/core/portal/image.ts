import { useAuthStore } from '@/core/session/auth'
import { asSent } from './answer'
import { usePlatformStore } from './platform'

interface ImageOptions {
  /** The whole picture within the given size; else it is cropped. */
  keepRatio?: boolean
  format?: string
  [parameter: string]: string | number | boolean | undefined
}

/** The `alt` text of a picture; empty where its name is only a file's, as "IMG_2031.jpg". */
export function imageAlt(image: { name: string } | null | undefined): string {
  const name = image?.name ?? ''
  return /\.[a-z]\w{2,3}$/i.test(name) ? '' : name
}

/** The address of a picture on the portal; null without a picture or a portal. */
export function getImageUrl(
  image: { id: string | number; name: string } | null | undefined,
  { keepRatio, format, ...rest }: ImageOptions = {},
): string | null {
  const { baseUrl } = usePlatformStore()
  // The portal may write a missing picture as an empty list.
  if (!image?.id || !baseUrl) return null
  const name = asSent(image, 'name')
  const path = `/api/v1/image/${encodeURIComponent(image.id)}/${encodeURIComponent(name)}`
  const url = new URL(path, baseUrl)
  const { token } = useAuthStore()
  if (token) url.searchParams.set('token', token)
  if (keepRatio) url.searchParams.set('contain', '1')
  if (format) url.searchParams.set('convert', format)
  for (const [name, value] of Object.entries(rest)) {
    if (value !== undefined) url.searchParams.set(name, String(value))
  }
  return url.href
}
