import { computed, onScopeDispose, ref, toValue, type MaybeRefOrGetter } from 'vue'
import { useDraft } from '@/core/drafts/use-draft'
import { SilentFailure } from '@/core/failure'
import { isQueued } from '@/core/offline/offline-error'
import type { Id } from '@/core/store/entities'
import { provideForm, type FormPart } from '@/ui/form-parts'
import { wasForced } from '@/ui/windows/modal'
import { useUploads, type UploadsOptions } from '../files/use-uploads'
import { useSending } from './use-sending'

interface FormOptions<Fields> {
  /**
   * Reads the record that the form changes. Changed elsewhere since, it isn't written over: the form
   * follows it, and its writer is asked about the same words.
   */
  refetch?: () => Promise<unknown>
  /** Asked once more when the form has waited: what was written, picked or removed meanwhile counts. */
  isReady?: (fields: Fields) => boolean | Promise<boolean>
}

/**
 * A form in which people write. Whatever interrupts it, its fields are there again until the portal has
 * taken them; it goes out with its files and pasted pictures, or not at all.
 *
 *     const form = useForm(`task/${id}`, () => ({ text: '', files: [] as FileItem[] }))
 *     const uploads = form.uploads('files', { limit: 5, upload: store.uploadFile })
 *     const save = () => form.send((kept) => sendQuery('set', store.answer, form.fields, kept))
 *
 * Its fields are read within `send`, when its files have come. By `kept` the words come back when they waited
 * for the network and the portal has refused them.
 *
 * The name tells the kind and the record; a form that turns to the next question or photo gives a function.
 * One that changes a record reads it from its store, and `refetch` asks the portal for it: `useDraft` tells
 * more.
 */
export function useForm<Fields>(
  name: MaybeRefOrGetter<string>,
  empty: () => Fields,
  { refetch, isReady = () => true }: FormOptions<Fields> = {},
) {
  const parts = new Set<FormPart>()
  const discardParts = () => parts.forEach((part) => part.discard?.())
  const { draft, isChanged, isRestored, isSent, mergeNewest, markSaved, discard } = useDraft(
    name,
    empty,
    discardParts,
  )
  const { isSending: isBusy, send: sendOnce } = useSending()
  const isSending = ref(false)
  let isOpen = true
  onScopeDispose(() => (isOpen = false), true)

  const missing = () => [...parts].find(({ allUploaded }) => !allUploaded)
  /** Waits for missing files and for newer words, and tells whether the form may go as it is by then. */
  async function mayGo(sent: string): Promise<boolean> {
    for (let next = missing(); next; next = missing()) {
      // One notice is enough.
      if (!(await next.finish())) return false
    }
    await refetch?.().catch(() => {})
    if (refetch && !(await mergeNewest())) return false
    // Whoever has left it meanwhile doesn't want it sent.
    return isOpen && toValue(name) === sent && isReady(draft.value)
  }

  /**
   * 'sent' when the portal has taken it, 'queued' when it waits for the network; then its words aren't kept
   * any more. Undefined when it was refused, which its writer has been told (in the words of `message`, where
   * the portal gives no reason), and when it goes on: something is missing, or it is being sent already.
   */
  async function send(run: (kept: { draft: string }) => Promise<unknown>, message?: string) {
    const sent = toValue(name)
    const outcome = await sendOnce(async () => {
      if ((refetch || missing()) && !(await mayGo(sent))) throw new SilentFailure('It isn’t ready')
      isSending.value = isSent.value = true
      try {
        await run({ draft: sent })
      } catch (error) {
        isSent.value = isQueued(error)
        throw error
      } finally {
        isSending.value = false
      }
    }, message)
    if (outcome) markSaved(sent)
    return outcome
  }

  /** The files of a field, which holds the portal's records of them. */
  function uploads<Stored extends { id: Id }>(
    field: keyof Fields,
    options: Omit<UploadsOptions<Stored>, 'files'>,
  ) {
    const files = computed({
      get: () => draft.value[field] as Stored[],
      set: (stored) => (draft.value[field] = stored as Fields[typeof field]),
    })
    const part = useUploads<Stored>({ draft: name, ...options, files })
    parts.add(part)
    return part
  }

  function giveUp() {
    discardParts()
    markSaved()
  }

  provideForm({ name, parts })
  return {
    get fields() {
      return draft.value
    },
    set fields(fields) {
      draft.value = fields
    },
    /** The portal has its words, or gets them just now. */
    get isSent() {
      return isSending.value || isSent.value
    },
    /** It says something else than the record does. A word set in bold is no change. */
    get isChanged() {
      return isChanged.value
    },
    /** It was begun before it was opened. */
    get isRestored() {
      return isRestored.value
    },
    /** It waits for its files or is sent: its button turns. */
    get isBusy() {
      return isBusy.value
    },
    /** Its fields are closed. */
    get isSending() {
      return isSending.value
    },
    uploads,
    send,
    /** Its writer gives it up: nothing of it is kept, and it stays in view until it closes. */
    giveUp,
    /** For the `@closed` of its window: whoever leaves it gives the form up, a push only interrupts. */
    closed: (answer: unknown) => void (wasForced(answer) || giveUp()),
    /** The fields are empty once more, for whoever goes on in them. */
    reset() {
      discardParts()
      discard()
    },
  }
}
