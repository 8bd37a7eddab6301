import type { Ref } from 'vue'
import { canFloat, cardPlace, useFloating } from '@/ui/inputs/use-card'

/** A small card beside a place in a text: under it, or above it near the foot of the screen. */
export function useTextCard(
  card: Readonly<Ref<HTMLElement | null>>,
  target: () => DOMRect,
  close: () => void,
) {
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
  // The text around it stays usable.
  return { ...useFloating(card, place, () => card.value?.parentElement, close), place }
}
