import { ref } from 'vue'
import { tellReason } from '@/core/portal/tell-failure'
import { sendDraft } from '@/core/offline/send-draft'
import { sendQuery } from '@/core/offline/send-query'
import { useIndexHappinessStore, type HappinessType } from './store'

/** Sends the answers that the portal lacks: one sending at a time, and none when it has them all. */
export function useSendAnswers(type: HappinessType) {
  const store = useIndexHappinessStore()
  const isSending = ref(false)
  /** Asked for while another sending was under way, which lacks the latest answers. */
  let isWanted = false
  const send = () => sendQuery('post', store.sendIndexHappiness, type)
  const isLeft = () => Object.keys(store.poll(type).given).length > 0

  async function sendAnswers(): Promise<void> {
    isWanted = true
    if (isSending.value) return
    isSending.value = true
    try {
      while (isWanted && isLeft()) {
        isWanted = false
        // oxlint-disable-next-line no-await-in-loop -- one after the other
        await sendDraft(send, store.sendIndexHappiness, type)
      }
    } catch (error) {
      // Refused answers stay with the poll and go out with the next ones.
      tellReason(error)
    } finally {
      isSending.value = false
    }
  }

  return { isSending, sendAnswers }
}
