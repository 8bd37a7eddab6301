import { ref, watch, type Ref } from 'vue'

/** True when a state has lasted for a while. Short loads then show no spinner. */
export function useDelayed(state: () => boolean, delay = 150): Readonly<Ref<boolean>> {
  const isDelayed = ref(false)
  watch(
    state,
    (isActive, _, onCleanup) => {
      isDelayed.value = false
      if (!isActive) return
      const timer = setTimeout(() => {
        isDelayed.value = true
      }, delay)
      onCleanup(() => clearTimeout(timer))
    },
    { immediate: true },
  )
  return isDelayed
}
