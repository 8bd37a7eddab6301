import { onScopeDispose, type Ref } from 'vue'
import { backButtonQueue } from '@/core/phone/back-button'
import { canFloat, cardPlace } from '@/ui/inputs/use-card'

/** A small card beside a place in a text: under it, or above it near the foot of the screen. */
export function useTextCard(
  card: Readonly<Ref<HTMLElement | null>>,
  target: () => DOMRect,
  close: () => void,
) {
  let leaveQueue = () => {}

  function place() {
    if (!card.value || !canFloat) return
    const { style, offsetWidth, offsetHeight } = card.value
    const text = target()
    const left = Math.max(8, Math.min(text.left, innerWidth - offsetWidth - 8))
    Object.assign(
      style,
      { left: `${left}px` },
      cardPlace(text, offsetHeight, visualViewport?.height ?? innerHeight, true),
    )
  }

  /** The text around it stays usable. */
  function closeFromOutside({ target }: Event) {
    if (!card.value?.parentElement?.contains(target as Node)) close()
  }

  function show() {
    card.value?.showPopover?.()
    place()
    addEventListener('pointerdown', closeFromOutside, true)
    addEventListener('scroll', place, true)
    addEventListener('resize', place)
    leaveQueue = backButtonQueue.add(() => {
      close()
      return false
    }, -10_000)
  }

  function hide() {
    removeEventListener('pointerdown', closeFromOutside, true)
    removeEventListener('scroll', place, true)
    removeEventListener('resize', place)
    leaveQueue()
  }
  onScopeDispose(hide)

  return { show, hide, place }
}
