import { computed, ref } from 'vue'
import { isQueued } from '@/core/offline/offline-error'
import { showError } from '@/core/portal/show-error'
import { sendQuery } from '@/core/offline/send-query'
import { useIndexHappinessStore, type HappinessType } from './store'

/** Sends the unsent answers. After a failure they stay in the poll and are sent with the next ones. */
export function useSendAnswers(type: HappinessType) {
  const store = useIndexHappinessStore()
  const pendingCalls = ref(0)

  async function sendAnswers(): Promise<void> {
    pendingCalls.value += 1
    try {
      await sendQuery('set', store.sendIndexHappiness, type, { isAutosave: true })
    } catch (error) {
      if (isQueued(error)) return
      showError(error)
      store.reopenLast(type)
    } finally {
      pendingCalls.value -= 1
    }
  }
  return { isSending: computed(() => pendingCalls.value > 0), sendAnswers }
}
