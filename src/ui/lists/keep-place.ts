import { onBeforeUnmount, watch, type Ref } from 'vue'
import { scrollAreaOf } from './scroll-area'

/** New rows are drawn within this time, in milliseconds. Until then their heights are guessed. */
const drawnWithin = 2000

/**
 * Keeps the rows in view at their place when others appear above them, after "back" or in an app that comes to the
 * foreground. Browsers do that themselves, except Safari.
 */
export function useKeptPlace(list: Ref<Element | null>, items: () => unknown): void {
  if ('overflowAnchor' in document.documentElement.style) return
  let stop = () => {}
  let adjust = () => {}

  function keep(root: Element) {
    const area = scrollAreaOf(root)
    if (area.scrollTop <= 0) return
    const offsetOf = (row: Element) => row.getBoundingClientRect().top + area.scrollTop
    const { top, bottom } = area.getBoundingClientRect()
    const offsets = new Map<Element, number>()
    for (const row of root.querySelectorAll('li, [role=listitem]')) {
      const place = row.getBoundingClientRect()
      if (place.bottom > top && place.top < bottom) offsets.set(row, offsetOf(row))
    }
    adjust = () => {
      const moves: number[] = []
      for (const [row, offset] of offsets) {
        if (row.getClientRects().length === 0) continue
        moves.push(offsetOf(row) - offset)
        offsets.set(row, offsetOf(row))
      }
      // A row may have gone to another place of the list, such as a chat with a new message.
      const [move] = moves.sort((a, b) => Math.abs(a) - Math.abs(b))
      if (move && area.scrollTop > 0) area.scrollTop += move
      else stop()
    }
    const growth = new ResizeObserver(adjust)
    growth.observe(root)
    const timer = setTimeout(() => stop(), drawnWithin)
    const touched = () => stop()
    area.addEventListener('touchstart', touched, { passive: true })
    stop = () => {
      adjust = () => {}
      growth.disconnect()
      clearTimeout(timer)
      area.removeEventListener('touchstart', touched)
    }
  }

  watch(items, () => {
    // The list may change again before the browser has reported its new height.
    adjust()
    stop()
    if (list.value) keep(list.value)
  })
  onBeforeUnmount(() => stop())
}
