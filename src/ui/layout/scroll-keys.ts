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
 * A new page's title has the focus, outside of what scrolls; in a tab that was just opened or loaded
 * anew nothing has it, until somebody clicks. These keys mean the page's content all the same.
 */
export function useScrollKeys(page: Readonly<Ref<HTMLElement | null>>): void {
  function isMeant({ target }: Event): boolean {
    if (!page.value || page.value.closest('[inert]')) return false
    return target === document.body
      ? !getSelection()?.anchorNode
      : target instanceof HTMLHeadingElement && page.value.contains(target)
  }

  async function pressed(event: KeyboardEvent) {
    const step = steps[event.key]
    if (!step || event.defaultPrevented || !isMeant(event)) return
    event.preventDefault()
    const areas = page.value?.querySelectorAll('ion-content') ?? []
    const area = [...areas].find((one) => {
      const { left, width } = one.getBoundingClientRect()
      return width > 0 && left >= 0 && left < innerWidth
    })
    const scroller = await area?.getScrollElement()
    const way = event.key === ' ' && event.shiftKey ? -1 : 1
    scroller?.scrollBy({ top: way * step(scroller.clientHeight), behavior: scrollMotion() })
  }

  onMounted(() => addEventListener('keydown', pressed))
  onBeforeUnmount(() => removeEventListener('keydown', pressed))
}
