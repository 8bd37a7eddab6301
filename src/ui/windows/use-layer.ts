import { computed, nextTick, shallowRef, watch, type Ref } from 'vue'
import { focusTitle } from '@/core/focus-title'
import { addLayer, layers, type Layer } from '@/core/windows/layers'

/** Where the focus was when a window came. Sheets follow one another, so that may be a window, too. */
const openers = new WeakMap<Element, Element>()

function openerOf(window: Element): Element | undefined {
  let opener = openers.get(window)
  while (opener && !opener.isConnected) {
    const former = opener.closest('[role$=dialog]')
    opener = former ? openers.get(former) : undefined
  }
  return opener
}

/**
 * A window's place over the page and over other windows. Focus and keys belong to the topmost one;
 * when it goes, the focus returns to where it was.
 */
export function useLayer(window: Readonly<Ref<HTMLElement | null>>, layer: Layer) {
  const isTop = computed(() => layers.at(-1) === layer)
  const place = shallowRef<Element>(document.body)
  let remove: (() => void) | undefined
  let opener: Element | null
  let isMarked = false

  function enter() {
    // The app's root leaves room for the keyboard.
    place.value = document.querySelector('ion-app') ?? document.body
    remove = addLayer(layer)
    opener = document.activeElement
    isMarked = opener?.matches(':focus-visible:not([data-unmarked])') ?? false
    document.addEventListener('keydown', keyPressed)
  }

  watch(
    window,
    (element) => {
      if (!element) return
      if (opener) openers.set(element, opener)
      ;(element.querySelector<HTMLElement>('[autofocus]') ?? element).focus({ preventScroll: true })
    },
    { flush: 'post' },
  )

  function keyPressed(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.defaultPrevented || !isTop.value) return
    event.preventDefault()
    layer.close()
  }

  async function leave() {
    if (!remove) return
    const leaving = window.value
    document.removeEventListener('keydown', keyPressed)
    remove()
    remove = undefined
    // Until then the page can't take the focus.
    await nextTick()
    const { activeElement } = document
    const isFree = activeElement === document.body || leaving?.contains(activeElement)
    const opener = leaving && openerOf(leaving)
    if (!isFree) return
    if (opener instanceof HTMLElement && opener !== document.body) returnTo(opener)
    // A link opened it, or a button that has gone since: the page tells its title again.
    else if (layers.length === 0) focusTitle(place.value)
  }

  /** After typing browsers mark whatever takes the focus; a button that was tapped stays as it was. */
  function returnTo(opener: HTMLElement) {
    if (!isMarked) {
      opener.dataset.unmarked = ''
      opener.addEventListener('blur', () => delete opener.dataset.unmarked, { once: true })
    }
    opener.focus({ preventScroll: true })
  }

  return { enter, leave, isTop, place }
}
