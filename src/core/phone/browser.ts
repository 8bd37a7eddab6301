import { Browser } from '@capacitor/browser'
import { readonly, ref } from 'vue'
import { elapsedSince } from '@/core/elapsed'
import { isNative } from './app'

let last = { url: '', time: 0 }

/** Whether this is the second half of a double tap, which would open the same page twice. */
function isSecondTap(url: string): boolean {
  if (url === last.url && elapsedSince(last.time) < 1000) return true
  last = { url, time: Date.now() }
  return false
}

let listening: Promise<unknown> | undefined
const closed = ref(0)
/** Counts how often the user has closed the in-app browser, where the page's data may have changed. */
export const browserCloseCount = readonly(closed)

/** Opens a page in the in-app browser. */
export function openInAppBrowser(url: string, { popover = false } = {}): void {
  // On the web the plugin would open a window that can navigate the app's own one.
  if (!isNative()) return openOutside(url)
  if (isSecondTap(url)) return
  listening ??= Browser.addListener('browserFinished', () => void (closed.value += 1))
  Browser.open({ url, ...(popover && { presentationStyle: 'popover' }) }).catch(() => {})
}

export function closeInAppBrowser(): void {
  last.url = ''
  // It fails if none is open.
  Browser.close().catch(() => {})
}

/** Opens an address outside the app: in the browser, the mail app, the dialler. */
export function openOutside(url: string): void {
  if (!isSecondTap(url)) window.open(url, '_blank', 'noopener,noreferrer')
}
