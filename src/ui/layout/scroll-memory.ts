import { onBeforeUnmount, watch } from 'vue'
import { useRoute } from 'vue-router'
import { pageOf, pageToRestore } from '@/core/router/scroll'
import type { Id } from '@/core/store/entities'

/** Time in milliseconds for the content to grow to its former length. */
const restoreTimeout = 3000

/** By page and tab. */
const offsets = new Map<string, number>()

/**
 * Saves the scroll position and restores it after "back". Content may load step by step: keep trying until
 * the position exists, the user scrolls, or the time is over.
 */
export function useScrollMemory(
  area: () => HTMLIonContentElement | undefined,
  isRemembered: () => boolean,
  tab: Id,
) {
  /** Read `route` each time: its address may be completed by the first tab, or by the record's id. */
  const route = useRoute()
  const key = () => `${pageOf(route)} ${tab}`
  let isLeft = false
  let stopRestoring: (() => void) | undefined

  watch(
    [pageToRestore, area],
    ([page]) => {
      const offset = offsets.get(key())
      if (offset && page === pageOf(route) && isRemembered()) void restore(offset)
    },
    { flush: 'post' },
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
      if (!isLeft && !stopRestoring && isRemembered()) offsets.set(key(), offset)
    },
  }
}
