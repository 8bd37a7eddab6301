import { Browser } from '@capacitor/browser'
import { readonly, ref } from 'vue'
import { elapsedSince } from '@/core/elapsed'
import { isNative } from './app'

let last = { url: '', time: 0 }

let listening: Promise<unknown> | undefined
const closed = ref(0)
/** Grows whenever the user closes a page that lay over the app: what was done there may show here. */
export const browsersClosed = readonly(closed)

/** Opens a page over the app; the user comes back by closing it. A double tap opens it once. */
export function openInAppBrowser(url: string, { popover = false } = {}): void {
  if (url === last.url && elapsedSince(last.time) < 1000) return
  last = { url, time: Date.now() }
  // In a browser it would be a window that can lead the app's own one elsewhere.
  if (!isNative()) return openOutside(url)
  listening ??= Browser.addListener('browserFinished', () => void (closed.value += 1))
  Browser.open({ url, ...(popover && { presentationStyle: 'popover' }) }).catch(() => {})
}

export function closeInAppBrowser(): void {
  last.url = ''
  // None open is how it should be.
  Browser.close().catch(() => {})
}

/** Hands an address to the system: another app, the browser, mail, the dialler. */
export function openOutside(url: string): void {
  window.open(url, '_blank', 'noopener,noreferrer')
}
