import type { ObjectDirective } from 'vue'
import './long-press.css'

/** In ms and px: less time is a tap, a longer way is scrolling. */
const least = 400
const farthest = 10

type LongPress = ((event: Event) => unknown) | undefined

const handlers = new WeakMap<Element, LongPress>()
const endings = new WeakMap<Element, () => void>()

function listen(element: HTMLElement): () => void {
  const listening = new AbortController()
  const { signal } = listening
  let timer: ReturnType<typeof setTimeout> | undefined
  let start: PointerEvent | undefined
  /** Phones ask for the context menu too, a moment after the press has been told. */
  let toldAt = -Infinity

  const end = () => clearTimeout(timer)

  function tell(event: Event) {
    toldAt = performance.now()
    handlers.get(element)?.(event)
  }

  function pressed(event: PointerEvent) {
    end()
    // A mouse has its second button for it.
    if (!event.isPrimary || event.pointerType === 'mouse' || !handlers.get(element)) return
    start = event
    timer = setTimeout(() => {
      if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(10)
      ignoreNextClick()
      tell(event)
    }, least)
  }

  function moved({ clientX, clientY }: PointerEvent) {
    if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > farthest) end()
  }

  /** The second button, the menu key, and assistive tools. */
  function menuAskedFor(event: Event) {
    if (!handlers.get(element)) return
    event.preventDefault()
    end()
    if (performance.now() - toldAt > 1000) tell(event)
  }

  element.addEventListener('pointerdown', pressed, { signal })
  element.addEventListener('pointermove', moved, { signal })
  element.addEventListener('contextmenu', menuAskedFor, { signal })
  for (const name of ['pointerup', 'pointercancel', 'pointerleave']) {
    element.addEventListener(name, end, { signal })
  }
  return () => {
    end()
    listening.abort()
  }
}

/** The finger still lies on the screen: lifting it is no tap on what lies there now. */
function ignoreNextClick(): void {
  const ignored = new AbortController()
  const { signal } = ignored
  const stop = (event: Event) => {
    event.preventDefault()
    event.stopImmediatePropagation()
  }
  addEventListener('click', stop, { capture: true, once: true, signal })
  addEventListener('pointerdown', () => ignored.abort(), { capture: true, once: true, signal })
}

/**
 * `v-long-press="openActions"`: a finger held still, a click with the second mouse button or the menu
 * key. Without a handler the phone's own behaviour stays.
 */
export const vLongPress: ObjectDirective<HTMLElement, LongPress> = {
  mounted(element, { value }) {
    handlers.set(element, value)
    element.classList.toggle('qv-long-press', Boolean(value))
    endings.set(element, listen(element))
  },
  updated(element, { value }) {
    handlers.set(element, value)
    element.classList.toggle('qv-long-press', Boolean(value))
  },
  beforeUnmount: (element) => endings.get(element)?.(),
}
