import { openInAppBrowser, openOutside } from '@/core/phone/browser'
import { isPortalUrl } from '@/core/portal/address'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'

/** Opens a portal page with the user signed in. It holds the token: never log it. */
function portalLinkUrl(address: string): string {
  const { baseUrl } = usePlatformStore()
  const { token } = useAuthStore()
  return `${baseUrl}/enter?token=${token}&returnUrl=${encodeURIComponent(address)}`
}

/** Completes an address without a host with the portal's. */
function parseUrl(address: string): URL | undefined {
  try {
    return new URL(address, usePlatformStore().baseUrl)
  } catch {
    return undefined
  }
}

export function isOnPortal(address: string): boolean {
  const url = parseUrl(address)
  return url !== undefined && isPortalUrl(url, usePlatformStore())
}

/** Opens a page of the portal, signed in if the user is. Other hosts get no token. */
export function openPortalLink(address: string, isTargetBlank = false): void {
  const hasToken = useAuthStore().isSignedIn && isOnPortal(address)
  const url = hasToken ? portalLinkUrl(address) : parseUrl(address)?.href
  if (!url || !/^https?:/.test(url)) return
  if (isTargetBlank) openOutside(url)
  else openInAppBrowser(url)
}
