import { inject, provide, shallowRef, type InjectionKey } from 'vue'
import { onBeforeRouteLeave, onBeforeRouteUpdate } from 'vue-router'
import { contentOf } from '@/core/drafts/content'
import { draftNow } from '@/core/drafts/drafts'
import { useDraft } from '@/core/drafts/use-draft'
import { isForLater } from '@/core/offline/offline-error'
import { t } from '@/core/texts'
import { endsSession, useLeaveQuestion, type LeaveQuestion } from '../forms/leave-question'
import { useSending } from '../forms/use-sending'

interface FormUploads {
  readonly isWhole: boolean
  finish: () => Promise<boolean>
  discard: () => void
}

interface FormParts {
  draft: string
  uploads: FormUploads[]
}

const parts: InjectionKey<FormParts> = Symbol('post form')

/** The form around a field with files: the name of its draft, and who waits for the files. */
export const useFormParts = () => inject(parts, { draft: '', uploads: [] })

interface PostFormOptions<Form> {
  /** Asked once more when the form has waited for a file. */
  isComplete?: (form: Form) => boolean
  /**
   * Gives what the portal holds of a record that is changed. It may have been changed elsewhere before
   * the form is sent; and when only the answer got lost, it is the form.
   */
  reread?: () => Promise<Form | undefined>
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
  { isComplete = () => true, reread }: PostFormOptions<Form> = {},
) {
  const uploads: FormUploads[] = []
  provide(parts, { draft: name, uploads })
  const discardUploads = () => uploads.forEach((one) => one.discard())

  const start = shallowRef<Form>()
  const { draft, isChanged, discard } = useDraft<Form | undefined>(
    () => (start.value ? name : ''),
    () => start.value,
    discardUploads,
  )
  const { isBusy, isSending, send } = useSending({
    uploads,
    reread: reread && (() => reread().then((newest) => newest && begin(newest))),
    // Nothing goes out behind the question whether to leave.
    isReady: async () => !(await leaving.isLeaving()) && isComplete(draft.value!),
  })
  // What is on its way goes on without its page; refused, it is there again the next time.
  const leaving = useLeaveQuestion(() => !isSending.value && isChanged.value, question)
  // A link to the same editor for something else builds it anew.
  onBeforeRouteUpdate((to, from) => to.path === from.path || leaving.mayLeave(to))

  /** What was written since stays. */
  const begin = (opened: Form): void => void (start.value = opened)

  /** Changes that were begun are there without their record, too: it didn't come, or there is no network. */
  const goOn = (): void => void (start.value ??= draftNow(name) as Form | undefined)

  // Whoever was asked has given the changes up; at the end of a session nobody is.
  onBeforeRouteLeave((to) => {
    if (!endsSession(to) && !isSending.value) giveUp()
  })
  function giveUp(): void {
    discardUploads()
    discard()
  }

  /** True once the portal has taken the form. */
  async function submit(run: (form: Form) => Promise<unknown>): Promise<boolean> {
    async function post() {
      try {
        await run(draft.value!)
      } catch (error) {
        const held = isForLater(error) ? await reread?.().catch(() => undefined) : undefined
        if (!held || contentOf(held) !== contentOf(draft.value)) throw error
      }
    }
    if ((await send(post)) !== 'sent') return false
    begin(draft.value!)
    discard()
    return true
  }

  return {
    /** Undefined until `begin`. */
    form: draft,
    begin,
    goOn,
    giveUp,
    isChanged,
    /** It waits for its files or is sent; its fields are closed only while it is sent. */
    isBusy,
    isSending,
    submit,
  }
}
