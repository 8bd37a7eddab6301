import { ref, watch, type Ref } from 'vue'

/** True once a state has lasted long enough to be noticed: what passes at once needs no sign. */
export function useDelayed(state: () => boolean, enough = 150): Readonly<Ref<boolean>> {
  const lasts = ref(false)
  watch(
    state,
    (is, _, onCleanup) => {
      lasts.value = false
      if (!is) return
      const timer = setTimeout(() => {
        lasts.value = true
      }, enough)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
  return lasts
}
