import { computed, onScopeDispose, ref } from 'vue'
import { debounce } from '@/core/debounce'
import { showError } from '@/core/portal/show-error'

/** Shows a changed value at once and sends it after a pause; then `saved` is shown again. */
export function useProgressDraft(saved: () => number, send: (value: number) => Promise<unknown>) {
  const draft = ref<number>()

  const save = debounce(async (value: number) => {
    await send(value).catch(showError)
    if (draft.value === value) draft.value = undefined
  }, 500)
  // Closing the window or the app sends the change without waiting.
  const flush = () => void save.flush()
  document.addEventListener('visibilitychange', flush)
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', flush)
    flush()
  })

  return {
    value: computed(() => draft.value ?? saved()),
    set(value: number) {
      draft.value = value
      save(value)
    },
  }
}
