import { openInAppBrowser, openOutside } from '@/core/phone/browser'
import { isPortalUrl } from '@/core/portal/address'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'

/** The portal's sign-in address: it takes the token and shows the page. Never log it. */
function portalLinkUrl(address: string): string {
  const { baseUrl } = usePlatformStore()
  const { token } = useAuthStore()
  return `${baseUrl}/enter?token=${token}&returnUrl=${encodeURIComponent(address)}`
}

/** An address without a host is the portal's. */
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

/**
 * Opens a page of the portal that the app has no page for, with the user signed in. What stands on another
 * host opens as it is: the token is the portal's only.
 */
export function openPortalLink(address: string, isTargetBlank = false): void {
  const url = isOnPortal(address) ? portalLinkUrl(address) : parseUrl(address)?.href
  if (!url || !/^https?:/.test(url)) return
  if (isTargetBlank) openOutside(url)
  else openInAppBrowser(url)
}
