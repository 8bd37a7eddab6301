import { computed, shallowRef, watch, type Ref } from 'vue'
import { returnFocusHere } from '@/core/lost-focus'
import { addLayer, layers, type Layer } from '@/core/windows/layers'

/**
 * Puts a window above the page and other windows. The topmost one has the focus and handles keys. When it
 * closes, the focus returns to where it was.
 */
export function useLayer(window: Readonly<Ref<HTMLElement | null>>, layer: Layer) {
  const isTop = computed(() => layers.at(-1) === layer)
  const place = shallowRef<Element>(document.body)
  let remove: (() => void) | undefined

  function enter() {
    // The app's root makes room for the keyboard.
    place.value = document.querySelector('ion-app') ?? document.body
    remove = addLayer(layer)
    document.addEventListener('keydown', keyPressed)
  }

  watch(
    window,
    (element) => {
      if (!element) return
      returnFocusHere(element)
      ;(element.querySelector<HTMLElement>('[autofocus]') ?? element).focus({ preventScroll: true })
    },
    { flush: 'post' },
  )

  function keyPressed(event: KeyboardEvent) {
    if (event.key !== 'Escape' || event.defaultPrevented || !isTop.value) return
    event.preventDefault()
    layer.close()
  }

  function leave() {
    document.removeEventListener('keydown', keyPressed)
    remove?.()
    remove = undefined
  }

  return { enter, leave, isTop, place }
}
