import { onScopeDispose, ref } from 'vue'
import { draftsAreSent, draftsHold } from '@/core/drafts/use-draft'
import { forgetFailure, tellFailure } from '@/core/portal/tell-failure'
import { isQueued } from '@/core/offline/offline-error'
import { pastedPictures } from '@/ui/editor/pasted'

interface SendingOptions {
  /** Its files (`useUploads`): the form goes out with all of them and stays open while it waits for them. */
  uploads?: readonly { readonly isWhole: boolean; finish: () => Promise<boolean> }[]
  /**
   * Reads the record that the form changes. Changed elsewhere since, it isn't written over: the draft
   * follows it, and its writer is asked about the same words (`useDraft`).
   */
  reread?: () => Promise<unknown>
  /** Asked after waiting: what was written, picked or removed meanwhile counts. */
  isReady?: () => boolean | Promise<boolean>
}

/**
 * One sending at a time, for every form and button that writes:
 *
 *     const { isSending, send } = useSending()
 *     if (await send(() => sendQuery('set', store.answer, { id, text: text.value }))) close()
 *
 * A form with files names them, `useSending({ uploads: [uploads], isReady })`. Its button turns while
 * `isBusy`; its fields are closed only while `isSending`.
 *
 * What waits for the network, also since before this page was opened, is told by `waitingWrites(action)`.
 */
export function useSending({ uploads, reread, isReady = () => true }: SendingOptions = {}) {
  const isBusy = ref(false)
  const isSending = ref(false)
  let isOpen = true
  onScopeDispose(() => (isOpen = false), true)

  const missing = () => [...(uploads ?? []), pastedPictures].find((files) => !files.isWhole)
  /** Waits for missing files and for newer words, and tells whether the form may go as it is by then. */
  async function isWhole(): Promise<boolean> {
    for (let next = missing(); next; next = missing()) {
      // oxlint-disable-next-line no-await-in-loop -- one notice is enough
      if (!(await next.finish())) return false
    }
    await reread?.().catch(() => {})
    if (reread && !(await draftsHold())) return false
    // Whoever has left it meanwhile doesn't want it sent.
    return isOpen && isReady()
  }

  /**
   * 'sent' when the portal has taken it, 'queued' when it waits for the network (no failure).
   * Undefined when it was refused, which the user has been told (in the words of `message`, where the
   * portal gives no reason), and when another sending is under way: a second tap does nothing.
   */
  async function send(
    run: () => Promise<unknown>,
    message?: string,
  ): Promise<'sent' | 'queued' | undefined> {
    if (isBusy.value) return undefined
    isBusy.value = true
    forgetFailure()
    let takeBack = () => {}
    try {
      if ((reread || (uploads && missing())) && !(await isWhole())) return undefined
      isSending.value = true
      takeBack = draftsAreSent()
      await run()
      return 'sent'
    } catch (error) {
      if (isQueued(error)) return 'queued'
      takeBack()
      return void tellFailure(error, message)
    } finally {
      isSending.value = isBusy.value = false
    }
  }

  return { isBusy, isSending, send }
}
