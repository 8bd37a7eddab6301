import { computed, inject, provide, ref, shallowRef, type InjectionKey } from 'vue'
import { onBeforeRouteLeave, onBeforeRouteUpdate } from 'vue-router'
import { draftNow, useDraft } from '@/core/drafts/drafts'
import { isForLater } from '@/core/offline/offline-error'
import { t } from '@/core/texts'
import { pastedPictures } from '@/ui/editor/pasted'
import { endsSession, useLeaveQuestion, type LeaveQuestion } from '../forms/leave-question'
import { useSending } from '../forms/use-sending'

interface FormUploads {
  finish: () => Promise<boolean>
  discard: () => void
}

interface FormParts {
  draft: string
  uploads: FormUploads[]
}

/** Of files and pictures the portal gets the ids; it tells more of them than their upload did. */
const sentOf = (form: object) =>
  JSON.stringify(form, (_name, value: unknown) => String(Object(value).id ?? '') || value)

const parts: InjectionKey<FormParts> = Symbol('post form')

/** The form around a field with files: the name of its draft, and who waits for the files. */
export const useFormParts = () => inject(parts, { draft: '', uploads: [] })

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
export function usePostForm<Form extends object>(name: string, question: () => LeaveQuestion) {
  const uploads: FormUploads[] = []
  provide(parts, { draft: name, uploads })
  const discardUploads = () => uploads.forEach((one) => one.discard())

  const start = shallowRef<Form>()
  const { draft, isChanged, discard } = useDraft<Form | undefined>(
    () => (start.value ? name : ''),
    () => start.value,
    discardUploads,
  )
  const { isSending, send } = useSending()
  const isWaiting = ref(false)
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

  async function haveArrived(): Promise<boolean> {
    for (const one of uploads) {
      // oxlint-disable-next-line no-await-in-loop -- one notice is enough
      if (!(await one.finish())) return false
    }
    return true
  }

  /**
   * True once the portal has taken the form. `reread` gives what the portal holds of a record that is
   * changed: when only the answer got lost, that is the form.
   */
  async function submit(
    run: (form: Form) => Promise<unknown>,
    reread?: () => Promise<Form>,
  ): Promise<boolean> {
    if (isWaiting.value) return false
    async function post() {
      try {
        await run(draft.value!)
      } catch (error) {
        const held = isForLater(error) ? await reread?.().catch(() => undefined) : undefined
        if (!held || sentOf(held) !== sentOf(draft.value!)) throw error
      }
    }
    const written = draft.value
    isWaiting.value = true
    // Whoever leaves before a pasted picture has come is asked, as with files.
    const isWhole =
      (await haveArrived()) &&
      (await pastedPictures(() => draft.value === written)) &&
      // Nothing goes out behind the question.
      !(await leaving.isLeaving())
    isWaiting.value = false
    if (!isWhole || (await send(post)) !== 'sent') return false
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
    isSending: computed(() => isWaiting.value || isSending.value),
    submit,
  }
}
