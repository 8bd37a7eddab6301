import { computed, shallowReactive } from 'vue'

/** A window that is open over the page. */
export interface Layer {
  /** Without an answer; the window may still refuse. `isLedAway`: for another page. */
  close: (isLedAway?: boolean) => unknown
  /** The back button finds it and leaves it open. */
  ignoresBack: () => boolean
}

/** The topmost is the last. */
export const layers: Layer[] = shallowReactive([])

/** While a window is open nothing of the page can be reached. */
export const isPageCovered = computed(() => layers.length > 0)

/** Returns what takes the window away again. */
export function addLayer(layer: Layer): () => void {
  layers.push(layer)
  return () => {
    const place = layers.indexOf(layer)
    if (place >= 0) layers.splice(place, 1)
  }
}
