import { isClickIgnored } from '@/core/phone/taps'

interface Scale {
  min: number
  max: number
}

/** The value at a position on the track, from 0 (start) to 1 (end). */
export function valueAt(place: number, { min, max }: Scale): number {
  return Math.min(max, Math.max(min, min + Math.round((max - min) * place)))
}

interface SlideHandlers {
  /** The value under the finger or pointer. */
  slide: (place: number) => void
  release: () => void
  /** The browser scrolls the page instead. */
  cancel: () => void
}

/**
 * Listeners for `v-on` that follow a finger along a track. Touching alone changes nothing, as the user may
 * be scrolling the page.
 */
export function slideListeners(track: () => HTMLElement | null, handlers: SlideHandlers) {
  let from: number | undefined

  function placeOf({ clientX }: PointerEvent): number {
    const { left, width } = track()?.getBoundingClientRect() ?? new DOMRect()
    return width ? Math.min(1, Math.max(0, (clientX - left) / width)) : 0
  }

  return {
    pointerdown(event: PointerEvent) {
      if (event.button !== 0) return
      from = event.clientX
      if (event.currentTarget instanceof Element) {
        event.currentTarget.setPointerCapture(event.pointerId)
      }
    },
    pointermove(event: PointerEvent) {
      if (from === undefined) return
      if (event.pointerType === 'mouse' || Math.abs(event.clientX - from) > 4) {
        handlers.slide(placeOf(event))
      }
    },
    pointerup(event: PointerEvent) {
      if (from === undefined) return
      const isTap = Math.abs(event.clientX - from) <= 4
      from = undefined
      // The tap has only closed a tip or menu.
      if (isTap && isClickIgnored()) return handlers.cancel()
      handlers.slide(placeOf(event))
      handlers.release()
    },
    pointercancel() {
      if (from !== undefined) handlers.cancel()
      from = undefined
    },
  }
}
