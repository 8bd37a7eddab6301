import { computed, onScopeDispose, ref, watch } from 'vue'
import { isHttpError } from '@/core/portal/http'
import { reportApiError } from '@/core/portal/api-error'
import type { Id } from '@/core/store/entities'
import { latest } from '@/core/latest'

interface RecordOptions<T> {
  /** The id in the address; it may change while the page stays. */
  id: () => Id
  /** The record as the store has it, saved copies included. */
  find: (id: Id) => T | undefined
  /** Asks the portal for it; call the store's action through `sendQuery`. */
  load: (id: Id) => Promise<unknown>
}

/**
 * One record on a page of its own: what is known shows at once, the portal's answer follows. A
 * record of another id counts as absent, and a late answer to it changes nothing here.
 */
export function useRecord<T>({ id, find, load }: RecordOptions<T>) {
  const newest = latest()
  const isLoading = ref(false)
  const record = computed(() => find(id()))

  async function refresh(): Promise<void> {
    const isNewest = newest.start()
    isLoading.value = true
    try {
      await load(id())
    } catch (error) {
      // What is known stays readable; only a page with nothing to show turns into an error page.
      const showErrorPage = !record.value || (isHttpError(error) && error.response?.status === 404)
      if (isNewest()) reportApiError(error, { showErrorPage })
    } finally {
      if (isNewest()) isLoading.value = false
    }
  }

  watch(id, refresh, { immediate: true })
  onScopeDispose(newest.drop)

  return { record, isLoading, refresh }
}
