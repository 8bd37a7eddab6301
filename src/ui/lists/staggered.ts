import { onMounted, shallowRef, watch, type ShallowRef } from 'vue'
import { whenIdle } from '@/core/idle'
import { isPressed } from '@/core/phone/taps'

/**
 * Renders new items one after another in idle moments, so that a slow phone has little to do at a time.
 * Until then a place keeps its former item, or is empty. Nothing changes while the user presses: the tap
 * would hit another item.
 */
export function useStaggered<Item>(
  items: () => readonly Item[],
  /** Places that are filled from the start. */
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
