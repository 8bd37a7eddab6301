import { computed, ref } from 'vue'
import { coalesce } from '@/core/serial-queue'
import { isQueued } from '@/core/offline/offline-error'
import { showError } from '@/core/portal/show-error'
import { sendQuery } from '@/core/offline/send-query'
import { useIndexHappinessStore, type HappinessType } from './store'

/** Sends the answers that the portal lacks: one sending at a time, and none when it has them all. */
export function useSendAnswers(type: HappinessType) {
  const store = useIndexHappinessStore()
  const waiting = ref(0)
  const post = () => sendQuery('post', store.sendIndexHappiness, type)
  const send = coalesce(async () => {
    if (Object.keys(store.poll(type).given).length === 0) return
    // Refused answers stay with the poll and go out with the next ones.
    const sent = sendQuery('set', store.sendIndexHappiness, type, { now: post })
    await sent.catch((error: unknown) => {
      if (isQueued(error)) return
      showError(error)
      store.reopenLast(type)
    })
  })

  async function sendAnswers(): Promise<void> {
    waiting.value += 1
    await send()
    waiting.value -= 1
  }
  return { isSending: computed(() => waiting.value > 0), sendAnswers }
}
