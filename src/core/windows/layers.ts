import { computed, shallowReactive } from 'vue'

/** An open window. */
export interface Layer {
  /** The window may refuse. `isNavigation`: a link or push opens another page. */
  close: (isNavigation?: boolean) => unknown
  /** The back button doesn't close the window. */
  ignoresBack: () => boolean
}

/** The last is the topmost. */
export const layers: Layer[] = shallowReactive([])

/** The page is inert while a window is open. */
export const isPageCovered = computed(() => layers.length > 0)

let openedAt = -Infinity
/** When the topmost window opened, in ms as in `timeStamp` of events. None after a window has closed. */
export const lastWindowOpenedAt = () => openedAt

/** Returns a function that removes the layer. */
export function addLayer(layer: Layer): () => void {
  openedAt = performance.now()
  layers.push(layer)
  return () => {
    openedAt = -Infinity
    const place = layers.indexOf(layer)
    if (place >= 0) layers.splice(place, 1)
  }
}
