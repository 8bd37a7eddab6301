import type PhotoSwipe from 'photoswipe'
import { watch } from 'vue'
import { returnFocusHere } from '@/core/lost-focus'
import { setStatusBar, showStatusBar } from '@/core/phone/app'
import { currentRouter } from '@/core/router/current'
import { addLayer, layers } from '@/core/windows/layers'
import { makeInert } from '../layout/leaving'

/**
 * Makes everything under the open viewer inert, including windows. Only a window that is opened from the viewer
 * is above it.
 */
export function coverApp(viewer: PhotoSwipe, element: HTMLElement): void {
  /** The viewer can't be closed while it opens. */
  const close = () => {
    if (viewer.opener.isOpen) viewer.close()
    else viewer.on('openingAnimationEnd', close)
  }
  const layer = { close, ignoresBack: () => false }
  const removeLayer = addLayer(layer)
  const isCovered = () => layers.includes(layer) && layers.at(-1) !== layer
  returnFocusHere(element)
  element.focus({ preventScroll: true })

  const stopWatching = watch(isCovered, (covered) => {
    element.classList.toggle('qv-photo-viewer_covered', covered)
    element.inert = covered
  })
  const listening = new AbortController()
  window.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || layers.at(-1) !== layer) return
      event.stopPropagation()
      close()
    },
    { capture: true, signal: listening.signal },
  )
  // A refused navigation leaves the page as it is.
  const removeRouterHook = currentRouter().afterEach((_to, _from, failure) => failure || close())
  const wasLight = setStatusBar(true)

  viewer.on('close', () => {
    removeLayer()
    makeInert(element)
  })
  viewer.on('destroy', () => {
    removeLayer()
    stopWatching()
    listening.abort()
    removeRouterHook()
    showStatusBar(true)
    setStatusBar(wasLight)
  })
}
