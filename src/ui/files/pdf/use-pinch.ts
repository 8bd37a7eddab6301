import { onMounted, onScopeDispose, type Ref } from 'vue'

type Point = [x: number, y: number]

/** Calls `zoom` with a factor and a centre, for two fingers or Ctrl and the mouse wheel. */
export function usePinch(
  element: Readonly<Ref<HTMLElement | null>>,
  zoom: (factor: number, around: Point) => void,
): void {
  const listening = new AbortController()
  onScopeDispose(() => listening.abort())
  let before = 0

  function pinch(event: TouchEvent) {
    const [first, second] = event.touches
    if (!first || !second) {
      before = 0
      return
    }
    event.preventDefault()
    const distance = Math.hypot(first.clientX - second.clientX, first.clientY - second.clientY)
    const middle: Point = [
      (first.clientX + second.clientX) / 2,
      (first.clientY + second.clientY) / 2,
    ]
    // Collects small steps, as each one redraws the pages.
    if (before && Math.abs(distance / before - 1) < 0.03) return
    if (before) zoom(distance / before, middle)
    before = distance
  }

  function turnWheel(event: WheelEvent) {
    if (!event.ctrlKey) return
    event.preventDefault()
    zoom(Math.exp(-event.deltaY / 200), [event.clientX, event.clientY])
  }

  onMounted(() => {
    const options = { passive: false, signal: listening.signal }
    for (const name of ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const) {
      element.value?.addEventListener(name, pinch, options)
    }
    element.value?.addEventListener('wheel', turnWheel, options)
  })
}
