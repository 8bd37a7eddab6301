import type { ObjectDirective } from 'vue'
import { ignoreNextClick } from '@/core/phone/taps'
import './long-press.css'

/** For a long press, in ms and px. */
const minDuration = 400
const maxMovement = 10

type LongPress = ((event: Event) => unknown) | undefined

const handlers = new WeakMap<Element, LongPress>()
const endings = new WeakMap<Element, () => void>()

function listen(element: HTMLElement): () => void {
  const listening = new AbortController()
  const { signal } = listening
  let timer: ReturnType<typeof setTimeout> | undefined
  let start: PointerEvent | undefined
  /** Phones send a `contextmenu` event after a long press, which must not call the handler again. */
  let calledAt = -Infinity

  const end = () => clearTimeout(timer)

  function callHandler(event: Event) {
    calledAt = performance.now()
    handlers.get(element)?.(event)
  }

  function pressed(event: PointerEvent) {
    end()
    // With a mouse the right button is used.
    if (!event.isPrimary || event.pointerType === 'mouse' || !handlers.get(element)) return
    start = event
    timer = setTimeout(() => {
      if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(10)
      // Lifting the finger must not click what has opened under it.
      ignoreNextClick()
      callHandler(event)
    }, minDuration)
  }

  function moved({ clientX, clientY }: PointerEvent) {
    if (start && Math.hypot(clientX - start.clientX, clientY - start.clientY) > maxMovement) end()
  }

  /** Right click, menu key and assistive tools. */
  function openedContextMenu(event: Event) {
    if (!handlers.get(element)) return
    event.preventDefault()
    end()
    if (performance.now() - calledAt > 1000) callHandler(event)
  }

  element.addEventListener('pointerdown', pressed, { signal })
  element.addEventListener('pointermove', moved, { signal })
  element.addEventListener('contextmenu', openedContextMenu, { signal })
  for (const name of ['pointerup', 'pointercancel', 'pointerleave']) {
    element.addEventListener(name, end, { signal })
  }
  return () => {
    end()
    listening.abort()
  }
}

/**
 * `v-long-press="openActions"`: called for a long press, a right click or the menu key. Without a handler the
 * browser's own behaviour stays.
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
