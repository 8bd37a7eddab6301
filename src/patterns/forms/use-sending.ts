import { ref } from 'vue'
import { dismissErrorToast, showError } from '@/core/portal/show-error'
import { isQueued } from '@/core/offline/offline-error'

/**
 * For a button that writes to the portal: one request at a time, failures are shown. Forms use `useForm`.
 *
 *     const { isSending, send } = useSending()
 *     if (await send(() => sendQuery('set', store.join, id))) close()
 *
 * `waitingPayloads(action)` tells which requests wait for the network, also from earlier visits.
 */
export function useSending() {
  const isSending = ref(false)

  /**
   * Resolves with 'sent', or with 'queued' when the request waits for the network. Undefined when it was
   * refused (the user is told why, or `message` if the portal gives no reason), and when another one is
   * running.
   */
  async function send(
    run: () => Promise<unknown>,
    message?: string,
  ): Promise<'sent' | 'queued' | undefined> {
    if (isSending.value) return undefined
    isSending.value = true
    dismissErrorToast()
    try {
      await run()
      return 'sent'
    } catch (error) {
      if (isQueued(error)) return 'queued'
      return void showError(error, message)
    } finally {
      isSending.value = false
    }
  }

  return { isSending, send }
}
