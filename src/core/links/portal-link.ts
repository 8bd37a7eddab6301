import { openInAppBrowser, openOutside } from '@/core/phone/browser'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'

/** The portal's sign-in address: it takes the token and shows the page. Never log it. */
function portalLinkUrl(address: string): string {
  const { baseUrl } = usePlatformStore()
  const { token } = useAuthStore()
  return `${baseUrl}/enter?token=${token}&returnUrl=${encodeURIComponent(address)}`
}

/** Opens a page of the portal that the app has no page for, with the user signed in. */
export function openPortalLink(address: string, isTargetBlank = false): void {
  const url = portalLinkUrl(address)
  if (isTargetBlank) openOutside(url)
  else openInAppBrowser(url)
}
