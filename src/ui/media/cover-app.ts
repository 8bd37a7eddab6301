import type PhotoSwipe from 'photoswipe'
import { setStatusBar, showStatusBar } from '@/core/phone/app'
import { backButtonQueue } from '@/core/phone/back-button'
import { currentRouter } from '@/core/router/current'

/** The viewer lies over everything, windows included: what would reach those is its own. */
export function coverApp(viewer: PhotoSwipe): void {
  const listening = new AbortController()
  const early = { capture: true, signal: listening.signal }
  /** While it opens it can't be closed yet. */
  const close = () => {
    if (viewer.opener.isOpen) viewer.close()
    else viewer.on('openingAnimationEnd', close)
  }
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
    'keydown',
    (event) => {
      if (event.key !== 'Escape') return
      event.stopPropagation()
      close()
    },
    early,
  )
  const leaveQueue = backButtonQueue.add(() => {
    close()
    return false
  }, -10_001)
  const leaveRouter = currentRouter().afterEach(close)
  const wasLight = setStatusBar(true)

  viewer.on('destroy', () => {
    listening.abort()
    leaveQueue()
    leaveRouter()
    showStatusBar(true)
    setStatusBar(wasLight)
  })
}
