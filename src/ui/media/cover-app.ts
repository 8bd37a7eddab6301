import type PhotoSwipe from 'photoswipe'
import { watch } from 'vue'
import { setStatusBar, showStatusBar } from '@/core/phone/app'
import { backButtonQueue } from '@/core/phone/back-button'
import { currentRouter } from '@/core/router/current'
import { layers } from '@/core/windows/layers'

/**
 * The viewer lies over everything, windows included: what would reach those is its own. Only a window
 * that was opened from the viewer comes above it.
 */
export function coverApp(viewer: PhotoSwipe): void {
  const listening = new AbortController()
  const early = { capture: true, signal: listening.signal }
  const below = layers.length
  const isCovered = () => layers.length > below
  /** While it opens it can't be closed yet. */
  const close = () => {
    if (viewer.opener.isOpen) viewer.close()
    else viewer.on('openingAnimationEnd', close)
  }
  const stopWatching = watch(isCovered, (covered) =>
    viewer.element?.classList.toggle('qv-photo-viewer_covered', covered),
  )
  window.addEventListener(
    'focus',
    (event) => {
      // A window below would take the focus back.
      if (event.target instanceof Node && viewer.element?.contains(event.target)) {
        event.stopPropagation()
      }
    },
    early,
  )
  window.addEventListener(
    'focusin',
    (event) => {
      // And so would the viewer from a window above.
      if (isCovered()) event.stopPropagation()
    },
    early,
  )
  window.addEventListener(
    'keydown',
    (event) => {
      if (event.key !== 'Escape' || isCovered()) return
      event.stopPropagation()
      close()
    },
    early,
  )
  const leaveQueue = backButtonQueue.add(() => {
    if (isCovered()) return true
    close()
    return false
  }, -10_001)
  const leaveRouter = currentRouter().afterEach(close)
  const wasLight = setStatusBar(true)

  viewer.on('destroy', () => {
    stopWatching()
    listening.abort()
    leaveQueue()
    leaveRouter()
    showStatusBar(true)
    setStatusBar(wasLight)
  })
}
