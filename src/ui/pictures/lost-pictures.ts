import { isJustOnline } from '@/core/offline/network'
import { onReconnect } from '@/core/offline/on-reconnect'
import { awaitPortal } from '@/core/portal/await-portal'

/**
 * Loads failed pictures again when the network or the portal is back. Returns the listener for their errors:
 * `@error.capture="pictureLost"`. The app's root has it for all pages, menus and windows.
 */
export function useLostPictures(): (event: Event) => void {
  const lost = new WeakSet<HTMLImageElement>()
  /** Addresses that were loaded again: another failure is no matter of the network. */
  const repeated = new Set<string>()
  onReconnect(() => {
    for (const picture of document.images) {
      if (!lost.delete(picture)) continue
      // A hidden lazy picture would never load.
      if (picture.loading === 'lazy') picture.loading = 'eager'
      const address = picture.getAttribute('src') ?? ''
      // Phones report a network a moment before it works.
      if (!isJustOnline()) repeated.add(address)
      // iOS doesn't load a failed address again unless it is removed first.
      picture.removeAttribute('src')
      picture.setAttribute('src', address)
    }
  })
  return ({ target }) => {
    if (!(target instanceof HTMLImageElement)) return
    lost.add(target)
    if (!repeated.has(target.getAttribute('src') ?? '')) awaitPortal()
    // The attribute would get into an edited text.
    if (target.isContentEditable) return
    target.dataset.lost = ''
    target.addEventListener('load', () => delete target.dataset.lost, { once: true })
  }
}
