import { watch } from 'vue'
import { useNetworkStore } from '@/core/offline/network'

/**
 * Loads failed pictures again when the network is back. Returns the listener for their errors:
 * `@error.capture="pictureLost"`. The app's root has it for all pages, menus and windows.
 */
export function useLostPictures(): (event: Event) => void {
  const lost = new WeakSet<HTMLImageElement>()
  const network = useNetworkStore()
  watch(
    () => network.isOffline,
    (isOffline) => {
      if (isOffline) return
      for (const picture of document.images) {
        if (!lost.delete(picture)) continue
        // A hidden lazy picture would never load.
        if (picture.loading === 'lazy') picture.loading = 'eager'
        const address = picture.getAttribute('src') ?? ''
        // iOS doesn't load a failed address again unless it is removed first.
        picture.removeAttribute('src')
        picture.setAttribute('src', address)
      }
    },
  )
  return ({ target }) => {
    if (!(target instanceof HTMLImageElement)) return
    lost.add(target)
    // The attribute would get into an edited text.
    if (target.isContentEditable) return
    target.dataset.lost = ''
    target.addEventListener('load', () => delete target.dataset.lost, { once: true })
  }
}
