import { onBeforeUnmount, watch } from 'vue'
import { useRoute } from 'vue-router'
import { pageOf, saveScrollPosition, scrollToRestore } from '@/core/router/scroll'

/** Time in milliseconds for the content to grow to its former length. */
const restoreTimeout = 3000

/**
 * Saves the scroll position and restores it after "back". Content may load step by step: keep trying until
 * the position exists, the user scrolls, or the time is over.
 */
export function useScrollMemory(
  area: () => HTMLIonContentElement | undefined,
  isRemembered: () => boolean,
) {
  /** Read `route` each time: its address may be completed by the first tab, or by the record's id. */
  const route = useRoute()
  let isLeft = false
  let stopRestoring: (() => void) | undefined

  watch(
    scrollToRestore,
    (saved) => {
      if (saved?.page !== pageOf(route) || !isRemembered()) return
      scrollToRestore.value = undefined
      void restore(saved.offset)
    },
    { immediate: true, flush: 'post' },
  )

  async function restore(offset: number) {
    const content = area()
    const scroller = await content?.getScrollElement()
    if (!scroller) return
    const tryScroll = () => {
      scroller.scrollTop = offset
      if (scroller.scrollTop >= offset - 1) stopRestoring?.()
    }
    const growth = new ResizeObserver(tryScroll)
    const timer = setTimeout(() => stopRestoring?.(), restoreTimeout)
    const stop = () => stopRestoring?.()
    stopRestoring = () => {
      growth.disconnect()
      clearTimeout(timer)
      scroller.removeEventListener('touchstart', stop)
      scroller.removeEventListener('wheel', stop)
      stopRestoring = undefined
    }
    scroller.addEventListener('touchstart', stop, { passive: true })
    scroller.addEventListener('wheel', stop, { passive: true })
    for (const child of content!.children) growth.observe(child)
    tryScroll()
  }

  onBeforeUnmount(() => {
    isLeft = true
    stopRestoring?.()
  })

  return {
    onScroll(offset: number) {
      // Not while restoring: the page is still too short.
      if (!isLeft && !stopRestoring && isRemembered()) saveScrollPosition(pageOf(route), offset)
    },
  }
}
