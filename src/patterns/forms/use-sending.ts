import { computed, onScopeDispose, ref } from 'vue'
import { draftsAreSent } from '@/core/drafts/drafts'
import { forgetFailure, tellFailure } from '@/core/portal/tell-failure'
import { useNetworkStore } from '@/core/offline/network'
import { isQueued } from '@/core/offline/offline-error'
import { pastedPictures } from '@/ui/editor/pasted'

/**
 * One sending at a time, for every form and button that writes:
 *
 *     const { isSending, isWaiting, send } = useSending()
 *     if (await send(() => sendQuery('set', store.answer, { id, text: text.value }))) close()
 *
 * What was sent before this page was opened and still waits is told by `waitingWrites(action)`.
 */
export function useSending() {
  const network = useNetworkStore()
  const isSending = ref(false)
  let isOpen = true
  onScopeDispose(() => (isOpen = false), true)
  const queued = ref<string>()
  /** The last one goes out once there is a network: the button says so and doesn't ask again. */
  const isWaiting = computed(() => network.storedRequests.some(({ id }) => id === queued.value))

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
    forgetFailure()
    const takeBack = draftsAreSent()
    try {
      // A text goes out with the pictures that were pasted into it, or not yet.
      if (!(await pastedPictures(() => isOpen))) return void takeBack()
      await run()
      return 'sent'
    } catch (error) {
      if (!isQueued(error)) {
        takeBack()
        return void tellFailure(error, message)
      }
      queued.value = network.storedRequests.at(-1)?.id
      return 'queued'
    } finally {
      isSending.value = false
    }
  }

  return { isSending, isWaiting, send }
}
