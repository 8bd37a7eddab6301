import { onMounted, shallowRef, watch, type ShallowRef } from 'vue'
import { whenIdle } from '@/core/idle'
import { isPressed } from '@/core/phone/press'

/**
 * Staggered drawing: new items take over the places of the former ones, one after another in the
 * phone's idle moments, as a slow one has little to draw at a time. Until its turn a place shows the
 * item that it had, or none. Nothing changes under a finger: the tap would be for another item.
 */
export function useStaggered<Item>(
  items: () => readonly Item[],
  /** Which are there from the start. */
  isAtFirst: (place: number) => boolean = () => true,
): Readonly<ShallowRef<readonly (Item | undefined)[]>> {
  const places = shallowRef<readonly (Item | undefined)[]>(
    items().map((item, i) => (isAtFirst(i) ? item : undefined)),
  )

  let isDrawing = false
  function draw() {
    if (isDrawing) return
    isDrawing = true
    whenIdle(() => {
      isDrawing = false
      if (isPressed()) return draw()
      const next = items().findIndex((item, i) => item !== places.value[i])
      if (next < 0) return
      places.value = places.value.map((item, i) => (i === next ? items()[i] : item))
      draw()
    })
  }

  onMounted(draw)
  watch(
    () => [...items()],
    (now) => {
      places.value = now.map((_, i) => places.value[i])
      draw()
    },
  )
  return places
}
