import { computed, shallowRef } from 'vue'
import { onBeforeRouteLeave, onBeforeRouteUpdate } from 'vue-router'
import { contentOf } from '@/core/drafts/content'
import { draftNow } from '@/core/drafts/drafts'
import { isRetryable } from '@/core/offline/offline-error'
import { t } from '@/core/texts'
import { endsSession, useLeaveQuestion, type LeaveQuestion } from '../forms/leave-question'
import { useForm } from '../forms/use-form'

interface PostFormOptions<Form> {
  /** Asked once more when the form has waited for a file. */
  isComplete?: (form: Form) => boolean
  /**
   * Gives what the portal holds of a record that is changed. It may have been changed elsewhere before
   * the form is sent; and when only the answer got lost, it is the form.
   */
  refetch?: () => Promise<Form | undefined>
}

/** Of the texts of a post's editor. */
export const postQuestion = (text: string) => () => ({
  title: t(`${text}.closePopupHeader`),
  content: t(`${text}.closePopupText`),
  leave: t(`${text}.closePopupContinue`),
  stay: t(`${text}.closePopupCancel`),
})

/**
 * The form of an editor's page. What is written is there again after a restart, until the portal has
 * taken it or its author leaves it behind; it goes out only with all its files (`PostUploads`).
 *
 *     const { form, begin, submit } = usePostForm<NoteForm>(`notes/${id}`, question)
 *     begin(formOf(note)), once everything is there that the form starts with, and whenever it came anew
 *     if (await submit((form) => sendQuery('post', store.save, form))) …
 *
 * `question` is asked before leaving.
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
      // Nothing goes out behind the question whether to leave.
      isReady: async (fields) => !(await leaving.isLeaving()) && isComplete(fields!),
    },
  )
  // What is on its way goes on without its page; refused, it is there again the next time.
  const leaving = useLeaveQuestion(() => !form.isSent && form.isChanged, question)
  // A link to the same editor for something else builds it anew.
  onBeforeRouteUpdate((to, from) => to.path === from.path || leaving.mayLeave(to))

  /** What was written since stays. */
  const begin = (opened: Form): void => void (start.value = opened)

  /** Changes that were begun are there without their record, too: it didn't come, or there is no network. */
  const goOn = (): void => void (start.value ??= draftNow(name) as Form | undefined)

  // Whoever was asked has given the changes up; at the end of a session nobody is.
  onBeforeRouteLeave((to) => {
    if (!endsSession(to) && !form.isSending) form.giveUp()
  })

  /** True once the portal has taken the form. */
  async function submit(run: (form: Form) => Promise<unknown>): Promise<boolean> {
    async function post() {
      try {
        await run(form.fields!)
      } catch (error) {
        const held = isRetryable(error) ? await refetch?.().catch(() => undefined) : undefined
        if (!held || contentOf(held) !== contentOf(form.fields)) throw error
      }
    }
    if ((await form.send(post)) !== 'sent') return false
    begin(form.fields!)
    return true
  }

  return {
    /** Undefined until `begin`. */
    form: computed({
      get: () => form.fields,
      set: (fields) => (form.fields = fields),
    }),
    begin,
    goOn,
    giveUp: form.giveUp,
    isChanged: computed(() => form.isChanged),
    /** It waits for its files or is sent; its fields are closed only while it is sent. */
    isBusy: computed(() => form.isBusy),
    isSending: computed(() => form.isSending),
    submit,
  }
}
