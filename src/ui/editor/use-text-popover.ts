import type { Ref } from 'vue'
import { popoverPlace, usePopover } from '@/ui/inputs/use-popover'

/** A popover under a place in a text, or above it at the bottom of the screen. */
export function useTextPopover(
  card: Readonly<Ref<HTMLElement | null>>,
  target: () => DOMRect,
  close: () => void,
  /** Clicks into this text don't close the popover. */
  text: () => HTMLElement | null | undefined = () => card.value?.parentElement,
) {
  function place() {
    if (!card.value) return
    const { style, offsetWidth, offsetHeight } = card.value
    const words = target()
    const left = Math.max(8, Math.min(words.left, innerWidth - offsetWidth - 8))
    Object.assign(
      style,
      { left: `${left}px` },
      popoverPlace(words, offsetHeight, visualViewport?.height ?? innerHeight, true),
    )
  }
  return { ...usePopover(card, place, text, close, () => true), place }
}
