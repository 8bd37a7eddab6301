import { Browser } from '@capacitor/browser'
import { isNative } from './app'

/** Opens a page over the app; the user comes back by closing it. */
export function openInAppBrowser(url: string, { popover = false } = {}): void {
  // In a browser it would be a window that can lead the app's own one elsewhere.
  if (!isNative()) return openOutside(url)
  Browser.open({ url, ...(popover && { presentationStyle: 'popover' }) }).catch(() => {})
}

export function closeInAppBrowser(): void {
  // None open is how it should be.
  Browser.close().catch(() => {})
}

/** Hands an address to the system: another app, the browser, mail, the dialler. */
export function openOutside(url: string): void {
  window.open(url, '_blank', 'noopener,noreferrer')
}
