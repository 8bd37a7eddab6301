import { computed, ref } from 'vue'
import { coalesce } from '@/core/serial-queue'
import { isQueued } from '@/core/offline/offline-error'
import { showError } from '@/core/portal/show-error'
import { sendQuery } from '@/core/offline/send-query'
import { useIndexHappinessStore, type HappinessType } from './store'

/** Sends the unsent answers, with one request at a time. */
export function useSendAnswers(type: HappinessType) {
  const store = useIndexHappinessStore()
  const pendingCalls = ref(0)
  const post = () => sendQuery('post', store.sendIndexHappiness, type)
  const send = coalesce(async () => {
    if (Object.keys(store.poll(type).unsent).length === 0) return
    // After a failure the answers stay in the poll and are sent with the next ones.
    const request = sendQuery('set', store.sendIndexHappiness, type, { now: post })
    await request.catch((error: unknown) => {
      if (isQueued(error)) return
      showError(error)
      store.reopenLast(type)
    })
  })

  async function sendAnswers(): Promise<void> {
    pendingCalls.value += 1
    await send()
    pendingCalls.value -= 1
  }
  return { isSending: computed(() => pendingCalls.value > 0), sendAnswers }
}
