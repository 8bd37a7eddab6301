import { computed, shallowRef } from 'vue'
import { onBeforeRouteLeave, onBeforeRouteUpdate } from 'vue-router'
import { contentOf } from '@/core/drafts/content'
import { draftNow } from '@/core/drafts/drafts'
import { isRetryable } from '@/core/offline/offline-error'
import { t } from '@/core/texts'
import { endsSession, useLeaveQuestion, type LeaveQuestion } from '../forms/leave-question'
import { useForm } from '../forms/use-form'

interface PostFormOptions<Form> {
  /** Checked again after the form has waited for uploads. */
  isComplete?: (form: Form) => boolean
  /**
   * Loads the record that is edited. It may have changed elsewhere before the form is sent. If the answer
   * to the form is lost, it tells whether the portal has taken it.
   */
  refetch?: () => Promise<Form | undefined>
}

/** The question before leaving, from the texts of a post's editor. */
export const postQuestion = (text: string) => () => ({
  title: t(`${text}.closePopupHeader`),
  content: t(`${text}.closePopupText`),
  leave: t(`${text}.closePopupContinue`),
  stay: t(`${text}.closePopupCancel`),
})

/**
 * The form of an editor's page: a `useForm` that asks `question` before the user leaves it. Its files are
 * uploaded by `PostUploads`.
 *
 *     const { form, begin, submit } = usePostForm<NoteForm>(`notes/${id}`, question)
 *     begin(formOf(note)), when the record is loaded, and again when it is reloaded
 *     if (await submit((form) => sendQuery('post', store.save, form))) …
 */
export function usePostForm<Form extends object>(
  name: string,
  question: () => LeaveQuestion,
  { isComplete = () => true, refetch }: PostFormOptions<Form> = {},
) {
  const start = shallowRef<Form>()
  const form = useForm<Form | undefined>(
    () => (start.value ? name : ''),
    () => start.value,
    {
      refetch: refetch && (() => refetch().then((newest) => newest && begin(newest))),
      // Nothing is sent while the user is asked whether to leave.
      isReady: async (fields) => !(await leaving.isLeaving()) && isComplete(fields!),
    },
  )
  // No question while the form is being sent: that goes on without the page, and a refused form keeps its
  // draft.
  const leaving = useLeaveQuestion(() => !form.isSent && form.isChanged, question)
  // A link to the same editor for another record creates the page again.
  onBeforeRouteUpdate((to, from) => to.path === from.path || leaving.mayLeave(to))

  /** Sets the record. Changes that the user has made already stay. */
  const begin = (opened: Form): void => void (start.value = opened)

  /** Opens the draft without its record, which couldn't be loaded. */
  const openDraft = (): void => void (start.value ??= draftNow(name) as Form | undefined)

  // The user has confirmed leaving: delete the draft. There is no question at the end of a session: keep
  // it.
  onBeforeRouteLeave((to) => {
    if (!endsSession(to) && !form.isSending) form.giveUp()
  })

  /** The portal has taken the form. While the next page loads, a second tap would send it again. */
  const isTaken = shallowRef(false)

  /** Resolves with true when the portal has taken the form: open the next page then. This one stays locked. */
  async function submit(run: (form: Form) => Promise<unknown>): Promise<boolean> {
    async function post() {
      try {
        await run(form.fields!)
      } catch (error) {
        const stored = isRetryable(error) ? await refetch?.().catch(() => undefined) : undefined
        if (!stored || contentOf(stored) !== contentOf(form.fields)) throw error
      }
    }
    if ((await form.send(post)) !== 'sent') return false
    begin(form.fields!)
    isTaken.value = true
    return true
  }

  return {
    /** Undefined until `begin`. */
    form: computed({
      get: () => form.fields,
      set: (fields) => (form.fields = fields),
    }),
    begin,
    openDraft,
    giveUp: form.giveUp,
    isChanged: computed(() => form.isChanged),
    /** It waits for uploads or is being sent. Its fields are locked only once it is being sent. */
    isBusy: computed(() => form.isBusy || isTaken.value),
    isSending: computed(() => form.isSending || isTaken.value),
    submit,
  }
}
