import { ref } from 'vue'
import { dismissErrorToast, showError } from '@/core/portal/show-error'
import { isQueued } from '@/core/offline/offline-error'

/**
 * Resolves with 'sent', or with 'queued' when the request waits for the network. Undefined when it was refused: the
 * user is told why, or `message` if the portal gives no reason.
 */
export async function tryToSend(
  run: () => Promise<unknown>,
  message?: string,
): Promise<'sent' | 'queued' | undefined> {
  dismissErrorToast()
  try {
    await run()
    return 'sent'
  } catch (error) {
    if (isQueued(error)) return 'queued'
    return void showError(error, message)
  }
}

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

  /** As `tryToSend`; undefined also when another one is running. */
  async function send(run: () => Promise<unknown>, message?: string) {
    if (isSending.value) return undefined
    isSending.value = true
    const outcome = await tryToSend(run, message)
    isSending.value = false
    return outcome
  }

  return { isSending, send }
}
