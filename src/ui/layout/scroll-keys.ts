import { onBeforeUnmount, onMounted, type Ref } from 'vue'
import { scrollMotion } from '@/core/router/scroll'

const steps: Record<string, (room: number) => number> = {
  ArrowDown: () => 60,
  ArrowUp: () => -60,
  PageDown: (room) => room * 0.9,
  PageUp: (room) => -room * 0.9,
  ' ': (room) => room * 0.9,
  Home: () => -1e7,
  End: () => 1e7,
}

/**
 * Scrolls the page's content by key although it doesn't have the focus. On a new page the title has it, and
 * after a reload the document.
 */
export function useScrollKeys(page: Readonly<Ref<HTMLElement | null>>): void {
  function isForPage({ target }: Event): boolean {
    if (!page.value || page.value.closest('[inert]')) return false
    return target === document.body
      ? !getSelection()?.anchorNode
      : target instanceof HTMLHeadingElement && page.value.contains(target)
  }

  async function pressed(event: KeyboardEvent) {
    const step = steps[event.key]
    if (!step || event.defaultPrevented || !isForPage(event)) return
    event.preventDefault()
    const areas = page.value?.querySelectorAll('ion-content') ?? []
    const area = [...areas].find((content) => {
      const { left, width } = content.getBoundingClientRect()
      return width > 0 && left >= 0 && left < innerWidth
    })
    const scroller = await area?.getScrollElement()
    const direction = event.key === ' ' && event.shiftKey ? -1 : 1
    scroller?.scrollBy({ top: direction * step(scroller.clientHeight), behavior: scrollMotion() })
  }

  onMounted(() => addEventListener('keydown', pressed))
  onBeforeUnmount(() => removeEventListener('keydown', pressed))
}
