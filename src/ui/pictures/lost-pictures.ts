import { watch } from 'vue'
import { useNetworkStore } from '@/core/offline/network'

/**
 * Pictures that didn't come for want of a network come once there is one. Returns what hears of them:
 * `@error.capture="pictureLost"`.
 */
export function useLostPictures(): (event: Event) => void {
  const lost = new Set<HTMLImageElement>()
  const network = useNetworkStore()
  watch(
    () => network.isOffline,
    (isOffline) => {
      if (isOffline) return
      for (const picture of lost) {
        // Hidden ones would never load.
        if (picture.loading === 'lazy') picture.loading = 'eager'
        const address = picture.getAttribute('src') ?? ''
        // iPhones don't ask again for the very address that an image has lost.
        picture.removeAttribute('src')
        picture.setAttribute('src', address)
      }
      lost.clear()
    },
  )
  return ({ target }) => {
    if (!(target instanceof HTMLImageElement)) return
    lost.add(target)
    // What somebody is writing would take the mark along.
    if (target.isContentEditable) return
    target.dataset.lost = ''
    target.addEventListener('load', () => delete target.dataset.lost, { once: true })
  }
}
