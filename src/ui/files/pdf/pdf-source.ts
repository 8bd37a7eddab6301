import { mediaAddress } from '@/core/portal/address'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'

export interface PdfSource {
  url: string
  httpHeaders?: { authorization: string }
  withCredentials: boolean
}

/** The request for a document. Only the portal gets the token, as the address may be any. */
export function pdfSource(file: string): PdfSource {
  const { baseUrl } = usePlatformStore()
  const { token } = useAuthStore()
  const url = new URL(mediaAddress(file), baseUrl || undefined)
  const isPortal = Boolean(baseUrl) && url.origin === new URL(baseUrl).origin
  return {
    url: url.href,
    withCredentials: isPortal,
    ...(isPortal && token && { httpHeaders: { authorization: token } }),
  }
}
