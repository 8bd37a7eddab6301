import { ref } from 'vue'
import { dismissErrorToast, showError } from '@/core/portal/show-error'
import { isQueued } from '@/core/offline/offline-error'

/**
 * One sending at a time, for every button that writes; a form in which people write is a `useForm`.
 *
 *     const { isSending, send } = useSending()
 *     if (await send(() => sendQuery('set', store.join, id))) close()
 *
 * What waits for the network, also since before this page was opened, is told by `waitingWrites(action)`.
 */
export function useSending() {
  const isSending = ref(false)

  /**
   * 'sent' when the portal has taken it, 'queued' when it waits for the network (no failure).
   * Undefined when it was refused, which the user has been told (in the words of `message`, where the
   * portal gives no reason), and when another sending is under way: a second tap does nothing.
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
