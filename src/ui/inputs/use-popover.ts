import { onScopeDispose, watch, type Ref } from 'vue'
import { backButtonQueue } from '@/core/phone/back-button'
import { layers } from '@/core/windows/layers'

const gap = 6
const edge = 8

/**
 * Web views before iOS 17 and Chrome 114 know no top layer. What floats stands at the end of their page
 * instead, or else parts of the page would move, cut and cover it; a list to choose from is a window.
 */
export const supportsPopover = 'showPopover' in HTMLElement.prototype

interface PopoverPlace {
  top: string
  bottom: string
  maxHeight: string
}

/**
 * Under the field, or above it where only there is room. What must not be cut then stands at the
 * height of the field; anything else is cut and scrolls.
 */
export function popoverPlace(
  field: { top: number; bottom: number },
  height: number,
  screen: number,
  mayScroll: boolean,
): PopoverPlace {
  const below = screen - field.bottom - gap - edge
  const above = field.top - gap - edge
  const needed = mayScroll ? Math.min(height, 360, Math.max(above, below)) : height
  if (needed <= below) {
    return { top: `${field.bottom + gap}px`, bottom: 'auto', maxHeight: `${below}px` }
  }
  if (needed <= above) {
    return { top: 'auto', bottom: `${screen - field.top + gap}px`, maxHeight: `${above}px` }
  }
  return { top: 'auto', bottom: `${edge}px`, maxHeight: `${screen - 2 * edge}px` }
}

/**
 * Holds a card open in the browser's top layer: in its place while things move, until a tap beside it
 * or "back" closes it.
 */
export function usePopover(
  card: Readonly<Ref<HTMLElement | null>>,
  place: () => void,
  /** What belongs to the card: taps there leave it open. */
  home: () => HTMLElement | null | undefined,
  close: () => void,
) {
  let leaveQueue = () => {}
  let leaveLayers = () => {}

  function closeFromOutside({ target }: Event) {
    if (!(target instanceof Element)) return
    if ([home(), card.value].some((part) => part?.contains(target))) return
    close()
    // The same tap doesn't close the window around the card, too.
    if (target.matches('.qv-modal-dialog-backdrop')) {
      const stop = (click: Event) => click.stopImmediatePropagation()
      target.addEventListener('click', stop, { capture: true, once: true })
    }
  }

  function keyPressed(event: KeyboardEvent) {
    if (event.key !== 'Escape') return
    // The window around the card stays.
    event.stopPropagation()
    close()
  }

  function show() {
    card.value?.showPopover?.()
    place()
    addEventListener('pointerdown', closeFromOutside, true)
    addEventListener('keydown', keyPressed, true)
    addEventListener('scroll', place, true)
    addEventListener('resize', place)
    leaveQueue = backButtonQueue.add(() => {
      close()
      return false
    }, -10_000)
    // The card would lie over a window that comes; closed before it, it leaves the focus to its button.
    leaveLayers = watch(
      () => layers.length,
      (count, before) => count > before && close(),
      { flush: 'sync' },
    )
  }

  function hide() {
    removeEventListener('pointerdown', closeFromOutside, true)
    removeEventListener('keydown', keyPressed, true)
    removeEventListener('scroll', place, true)
    removeEventListener('resize', place)
    leaveQueue()
    leaveLayers()
  }
  onScopeDispose(hide)

  return { show, hide }
}

/**
 * A card beside its field. In the browser's top layer no edge of a window cuts it, while it stays
 * inside that window for the focus.
 */
export function useFieldPopover(
  root: Readonly<Ref<HTMLElement | null>>,
  card: Readonly<Ref<HTMLElement | null>>,
  mayScroll: () => boolean,
  close: () => void,
) {
  function place() {
    if (!card.value || !root.value) return
    const field = root.value.getBoundingClientRect()
    const { style } = card.value
    style.setProperty('--field-width', `${field.width}px`)
    style.maxHeight = 'none'
    const { offsetWidth, offsetHeight } = card.value
    Object.assign(style, popoverPlace(field, offsetHeight, innerHeight, mayScroll()))
    const { top, bottom } = card.value.getBoundingClientRect()
    const isCovering = top < field.bottom && bottom > field.top
    const wanted = isCovering ? field.right + gap : field.left
    style.left = `${Math.max(edge, Math.min(wanted, innerWidth - offsetWidth - edge))}px`
  }
  return usePopover(card, place, () => root.value, close)
}
