import { computed, onScopeDispose, reactive, toValue, watch, type MaybeRefOrGetter } from 'vue'
import { useDraft } from '@/core/drafts/use-draft'
import { SilentFailure } from '@/core/failure'
import { isQueued } from '@/core/offline/offline-error'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { provideForm, type FormPart } from '@/ui/form-parts'
import { isClosedByForce } from '@/ui/windows/modal'
import { useUploads, type UploadsOptions } from '../files/use-uploads'
import { tryToSend } from './use-sending'

interface FormOptions<Fields> {
  /**
   * Reloads the record that the form edits before it is sent. Changes made elsewhere are merged into the
   * form; the user is asked about fields that both have changed. A form that may be left meanwhile wouldn't be
   * sent: it gives `refetch` to `sendQuery` instead.
   */
  refetch?: () => Promise<unknown>
  /** Reads again what the form shows, once the portal has taken it from an earlier visit. By default `refetch`. */
  reload?: () => Promise<unknown>
  /** Checked after the form has waited for uploads or `refetch`: the user may have changed it meanwhile. */
  isReady?: (fields: Fields) => boolean | Promise<boolean>
}

/** The requests of forms, by the name of their draft: the user may leave a form and open it again meanwhile. */
const running = new Map<string, Promise<unknown>>()

/**
 * A form whose fields are kept as a draft until the portal has taken them. It is sent with all its files
 * and pasted pictures, or not at all.
 *
 *     const form = useForm(`task/${id}`, () => ({ text: '', files: [] as FileItem[] }))
 *     const uploads = form.uploads('files', { limit: 5, upload: store.uploadFile })
 *     const save = () => form.send((kept) => sendQuery('set', store.answer, form.fields, kept))
 *
 * Read `form.fields` within `send`, which waits for the uploads first. Pass `kept` on: a form that is
 * refused after it was queued returns to its draft.
 *
 * The name consists of the kind and the record's id; a form that changes to the next question or photo
 * gives a getter. A form that edits a record reads it from its store in `empty`: see `useDraft`.
 */
export function useForm<Fields>(
  name: MaybeRefOrGetter<string>,
  empty: () => Fields,
  { refetch, reload = refetch, isReady = () => true }: FormOptions<Fields> = {},
) {
  const parts = new Set<FormPart>()
  const discardParts = () => parts.forEach((part) => part.discard?.())
  const { draft, isChanged, isRestored, isSent, mergeNewest, markSaved, discard } = useDraft(
    name,
    empty,
    discardParts,
  )
  /** By name, as the form may go on to the next photo while the last one's is still being sent. */
  const stages = reactive(new Map<string, 'waiting' | 'sending'>())
  const isBusy = computed(() => stages.has(toValue(name)))
  const isSending = computed(() => stages.get(toValue(name)) === 'sending')
  let isOpen = true
  onScopeDispose(() => (isOpen = false), true)

  const missing = () => [...parts].find(({ allUploaded }) => !allUploaded)
  /** Waits for uploads and for the record. Resolves with whether the form can still be sent. */
  async function waitUntilReady(sent: string): Promise<boolean> {
    for (let next = missing(); next; next = missing()) {
      // `finish` has told the user.
      if (!(await next.finish())) return false
    }
    await refetch?.().catch(() => {})
    if (refetch && !(await mergeNewest())) return false
    // The user may have left the form or turned to the next question.
    return isOpen && toValue(name) === sent && isReady(draft.value)
  }

  /**
   * Resolves with 'sent', or with 'queued' when the form waits for the network; both delete the draft.
   * Undefined when it was refused (the user is told why, or `message` if the portal gives no reason), when
   * files are missing, and when it is being sent already.
   */
  async function send(run: (kept: { draft: string }) => Promise<unknown>, message?: string) {
    const sent = toValue(name)
    if (stages.has(sent)) return undefined
    stages.set(sent, 'waiting')
    const outcome = await tryToSend(async () => {
      if ((refetch || missing()) && !(await waitUntilReady(sent)))
        throw new SilentFailure('It isn’t ready')
      stages.set(sent, 'sending')
      isSent.value = true
      try {
        const request = run({ draft: sent })
        running.set(sent, request)
        await request
      } catch (error) {
        if (toValue(name) === sent) isSent.value = isQueued(error)
        throw error
      } finally {
        running.delete(sent)
      }
    }, message)
    stages.delete(sent)
    if (outcome) markSaved(sent)
    return outcome
  }

  /** While an earlier visit still sends the form, it is locked: the user would send the same again. */
  async function followSending(opened: string) {
    // Forms without a draft have no name.
    const request = opened && running.get(opened)
    if (!request || stages.has(opened)) return
    const written = JSON.stringify(draft.value)
    stages.set(opened, 'sending')
    isSent.value = true
    const error = await request.then(
      () => undefined,
      (error: unknown) => error,
    )
    const isTaken = error === undefined || isQueued(error)
    // It may have been read before.
    if (isTaken) await reload?.().catch(() => {})
    stages.delete(opened)
    if (toValue(name) !== opened) return
    isSent.value = false
    const isUnchanged = JSON.stringify(draft.value) === written
    if (!isTaken || !isOpen || !isUnchanged) return
    reset()
    // The emptied form would look as if the text was lost. Queued ones have their own notice.
    if (!error) void showToast({ message: t('message.bar.sent') })
  }
  watch(() => toValue(name), followSending, { immediate: true })

  /** The uploads of a field that holds the portal's records of its files. */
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

  function reset() {
    discardParts()
    discard()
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
    /** It was sent or is being sent. */
    get isSent() {
      return isSending.value || isSent.value
    },
    /** It differs from the record. Formatting alone is no change. */
    get isChanged() {
      return isChanged.value
    },
    /** It was restored from a draft. */
    get isRestored() {
      return isRestored.value
    },
    /** It waits for uploads or is being sent: the button shows a spinner. */
    get isBusy() {
      return isBusy.value
    },
    /** It is being sent: its fields are locked. */
    get isSending() {
      return isSending.value
    },
    uploads,
    send,
    /** Deletes the draft. The fields stay as they are until the form closes. */
    giveUp,
    /** For `@closed` of its window: deletes the draft, unless a link or a push has closed the window. */
    closed: (answer: unknown) => void (isClosedByForce(answer) || isSending.value || giveUp()),
    /** Empties the fields for the next entry. */
    reset,
  }
}
