import { computed, onScopeDispose, ref } from 'vue'
import { debounce } from '@/core/debounce'
import { showError } from '@/core/portal/show-error'

/**
 * A value that a finger sets: it is shown at once, goes out when the finger has rested, and gives way
 * to what the portal holds: the same after an answer, the former one after a refusal.
 */
export function useProgressDraft(held: () => number, send: (value: number) => Promise<unknown>) {
  const draft = ref<number>()

  const save = debounce(async (value: number) => {
    await send(value).catch(showError)
    if (draft.value === value) draft.value = undefined
  }, 500)
  // Whoever closes the window or the app at once has made the change all the same.
  const flush = () => void save.flush()
  document.addEventListener('visibilitychange', flush)
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', flush)
    flush()
  })

  return {
    value: computed(() => draft.value ?? held()),
    set(value: number) {
      draft.value = value
      save(value)
    },
  }
}
