import { onBeforeUnmount, watch } from 'vue'
import { useRoute } from 'vue-router'
import { pageOf, saveScrollPosition, scrollToRestore } from '@/core/router/scroll'

/** How long a page that was come back to may take to grow as long as it was. */
const restoreTimeout = 3000

/**
 * Remembers how far the page was read and takes it up there after "back". Content arrives piece by
 * piece, so the place is tried for until it exists, the user scrolls, or too much time has gone.
 */
export function useScrollMemory(
  area: () => HTMLIonContentElement | undefined,
  isRemembered: () => boolean,
) {
  /** Its address may come to name the first tab, or the record by its own id. */
  const route = useRoute()
  let isLeft = false
  let watching: (() => void) | undefined

  watch(
    scrollToRestore,
    (wanted) => {
      if (wanted?.page !== pageOf(route) || !isRemembered()) return
      scrollToRestore.value = undefined
      void restore(wanted.offset)
    },
    { immediate: true, flush: 'post' },
  )

  async function restore(offset: number) {
    const content = area()
    const scroller = await content?.getScrollElement()
    if (!scroller) return
    const reach = () => {
      scroller.scrollTop = offset
      if (scroller.scrollTop >= offset - 1) watching?.()
    }
    const growth = new ResizeObserver(reach)
    const timer = setTimeout(() => watching?.(), restoreTimeout)
    const giveUp = () => watching?.()
    watching = () => {
      growth.disconnect()
      clearTimeout(timer)
      scroller.removeEventListener('touchstart', giveUp)
      scroller.removeEventListener('wheel', giveUp)
      watching = undefined
    }
    scroller.addEventListener('touchstart', giveUp, { passive: true })
    scroller.addEventListener('wheel', giveUp, { passive: true })
    for (const child of content!.children) growth.observe(child)
    reach()
  }

  onBeforeUnmount(() => {
    isLeft = true
    watching?.()
  })

  return {
    onScroll(offset: number) {
      // While the place is still being looked for, the page's short start isn't where it was read.
      if (!isLeft && !watching && isRemembered()) saveScrollPosition(pageOf(route), offset)
    },
  }
}
