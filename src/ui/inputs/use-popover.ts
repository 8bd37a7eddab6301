import { onScopeDispose, watch, type Ref } from 'vue'
import { backButtonQueue, overWindows } from '@/core/phone/back-button'
import { ignoreNextClick } from '@/core/phone/taps'
import { layers } from '@/core/windows/layers'

const gap = 6
const edge = 8

/**
 * Web views before iOS 17 and Chrome 114 have no top layer. Popovers are then appended to the page, where
 * nothing can move, clip or cover them, and selects open a window.
 */
export const supportsPopover = 'showPopover' in HTMLElement.prototype

interface PopoverPlace {
  top: string
  bottom: string
  maxHeight: string
}

/**
 * Below the field, or above it if there is more room. If the popover fits in neither and may not scroll, it
 * is placed at the lower edge of the screen.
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
 * Shows an element as a popover, moves it with the page, and closes it on a tap outside, Escape or "back".
 */
export function usePopover(
  popover: Readonly<Ref<HTMLElement | null>>,
  place: () => void,
  /** The element that opened it: taps there don't close the popover. */
  anchor: () => HTMLElement | null | undefined,
  close: () => void,
  /** A tap outside also presses what is there. */
  letsTapsThrough = () => false,
) {
  let removeBackHandler = () => {}
  let stopWatchingLayers = () => {}

  function closeFromOutside({ target, pointerType }: PointerEvent) {
    if (!(target instanceof Element)) return
    if ([anchor(), popover.value].some((part) => part?.contains(target))) return
    close()
    // A tap only closes the popover. A click also presses what is there, but doesn't close the window around it.
    // Screen readers send clicks of a mouse.
    const isOnlyClosing = pointerType !== 'mouse' && !letsTapsThrough()
    if (isOnlyClosing || target.matches('.qv-modal-dialog-backdrop')) ignoreNextClick()
  }

  function keyPressed(event: KeyboardEvent) {
    if (event.key !== 'Escape') return
    // Escape must not close the window around the popover, too.
    event.stopPropagation()
    close()
  }

  /** `place` measures the whole popover, which would scroll its content back to the start. */
  function pageScrolled({ target }: Event) {
    if (!popover.value?.contains(target as Node)) place()
  }

  function show() {
    popover.value?.showPopover?.()
    place()
    addEventListener('pointerdown', closeFromOutside, true)
    addEventListener('keydown', keyPressed, true)
    addEventListener('scroll', pageScrolled, true)
    addEventListener('resize', place)
    removeBackHandler = backButtonQueue.add(() => {
      close()
      return false
    }, overWindows)
    // The popover would cover a new window. Closed before that opens, it gives the focus back to its
    // button.
    stopWatchingLayers = watch(
      () => layers.length,
      (count, before) => count > before && close(),
      { flush: 'sync' },
    )
  }

  function hide() {
    removeEventListener('pointerdown', closeFromOutside, true)
    removeEventListener('keydown', keyPressed, true)
    removeEventListener('scroll', pageScrolled, true)
    removeEventListener('resize', place)
    removeBackHandler()
    stopWatchingLayers()
  }
  onScopeDispose(hide)

  return { show, hide }
}

/**
 * A popover for a field. It is part of the field's window for the focus, but the window doesn't clip it.
 */
export function useFieldPopover(
  root: Readonly<Ref<HTMLElement | null>>,
  popover: Readonly<Ref<HTMLElement | null>>,
  mayScroll: () => boolean,
  close: () => void,
  letsTapsThrough?: () => boolean,
) {
  function place() {
    if (!popover.value || !root.value) return
    const field = root.value.getBoundingClientRect()
    const { style } = popover.value
    style.setProperty('--field-width', `${field.width}px`)
    style.maxHeight = 'none'
    const { offsetWidth, offsetHeight } = popover.value
    Object.assign(style, popoverPlace(field, offsetHeight, innerHeight, mayScroll()))
    const { top, bottom } = popover.value.getBoundingClientRect()
    const isCovering = top < field.bottom && bottom > field.top
    const left = isCovering ? field.right + gap : field.left
    style.left = `${Math.max(edge, Math.min(left, innerWidth - offsetWidth - edge))}px`
  }
  return usePopover(popover, place, () => root.value, close, letsTapsThrough)
}
