import { computed, shallowReactive } from 'vue'

/** A window or a small box that lies over the page. */
export interface Layer {
  kind: 'modal' | 'popover'
  /** Without an answer; a window may still refuse. */
  close: () => unknown
  /** The back button finds it and leaves it open. */
  isHeld?: () => boolean
}

/** What is open, the topmost last. */
export const layers: Layer[] = shallowReactive([])

export function topWindow(): Layer | undefined {
  return layers.findLast(({ kind }) => kind === 'modal')
}

/** While a window is open nothing of the page can be reached. */
export const isPageCovered = computed(() => topWindow() !== undefined)

/** Returns what takes the layer away again. */
export function addLayer(layer: Layer): () => void {
  layers.push(layer)
  return () => {
    const place = layers.indexOf(layer)
    if (place >= 0) layers.splice(place, 1)
  }
}
