import { onScopeDispose, type Ref } from 'vue'
import { backButtonQueue } from '@/core/phone/back-button'

const gap = 6
const edge = 8

export const isWide = () => matchMedia('(min-width: 1024px)').matches
/** Old web views know no top layer; a window serves them instead. */
export const canFloat = 'showPopover' in HTMLElement.prototype

/**
 * A card that stands under its field, or above it where there is more room. In the browser's top
 * layer no edge of a window cuts it, while it stays inside that window for the focus.
 */
export function useCard(
  root: Readonly<Ref<HTMLElement | null>>,
  card: Readonly<Ref<HTMLElement | null>>,
  close: () => void,
  /** What the card stands by, when that isn't the whole field. */
  anchor = () => root.value!.getBoundingClientRect(),
) {
  let leaveQueue = () => {}

  function place() {
    if (!card.value || !root.value) return
    const field = anchor()
    card.value.style.setProperty('--field-width', `${field.width}px`)
    const below = innerHeight - field.bottom - gap - edge
    const above = field.top - gap - edge
    const isAbove = below < Math.min(card.value.scrollHeight, 360) && above > below
    const furthest = innerWidth - card.value.offsetWidth - edge
    Object.assign(card.value.style, {
      left: `${Math.max(edge, Math.min(field.left, furthest))}px`,
      top: isAbove ? 'auto' : `${field.bottom + gap}px`,
      bottom: isAbove ? `${innerHeight - field.top + gap}px` : 'auto',
      maxHeight: `${isAbove ? above : below}px`,
    })
  }

  function closeFromOutside(event: Event) {
    if (!root.value?.contains(event.target as Node)) close()
  }

  function show() {
    card.value?.showPopover()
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
