import { computed, inject, provide, ref, shallowRef, type InjectionKey } from 'vue'
import { onBeforeRouteLeave } from 'vue-router'
import { draftNow, useDraft } from '@/core/drafts/drafts'
import { isForLater } from '@/core/offline/offline-error'
import { t } from '@/core/texts'
import { pastedPictures } from '@/ui/editor/pasted'
import { ask } from '@/ui/windows/ask'
import { endsSession } from '../forms/leave-question'
import { useSending } from '../forms/use-sending'
import { useChangedForm } from './use-changed-form'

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

/**
 * The form of an editor's page. What is written is there again after a restart, until the portal has
 * taken it or its author leaves it behind; it goes out only with all its files (`PostUploads`).
 *
 *     const { form, begin, submit } = usePostForm<NoteForm>(`notes/${id}`, 'notes.views.Edit')
 *     begin(formOf(note)), once everything is there that the form starts with
 *     if (await submit((form) => sendQuery('post', store.save, form))) …
 *
 * `text` names the page's group of texts, in which `closePopup…` is the question before leaving.
 */
export function usePostForm<Form extends object>(name: string, text: string) {
  const start = shallowRef<Form>()
  const { draft, discard, isOutdated } = useDraft<Form | undefined>(
    () => (start.value ? name : ''),
    () => start.value && JSON.parse(JSON.stringify(start.value)),
  )
  const { isSending, send } = useSending()
  const isWaiting = ref(false)
  // What is on its way goes on without its page; refused, it is there again the next time.
  const question = () => ({
    title: t(`${text}.closePopupHeader`),
    content: t(`${text}.closePopupText`),
    leave: t(`${text}.closePopupContinue`),
    stay: t(`${text}.closePopupCancel`),
  })
  const changes = useChangedForm(() => ({ ...draft.value }), question, isSending)

  function begin(opened: Form): void {
    const isFirst = !start.value
    start.value = opened
    changes.begin(opened)
    // The first time the draft comes along, if there is one.
    if (!isFirst) discard()
    else if (isOutdated.value) void chooseWords()
  }

  /** Newer ones came from elsewhere: sent from here, the earlier ones would go over them unseen. */
  async function chooseWords(): Promise<void> {
    const takesNewer = await ask({
      title: t('editor.outdated_title'),
      content: t('editor.outdated_text'),
      ok: { title: t('editor.outdated_ok') },
      cancel: { title: t('editor.outdated_cancel') },
    })
    if (takesNewer) giveUp()
  }

  /** Changes that were begun are there without their record, too: it didn't come, or there is no network. */
  function goOn(): void {
    const begun = start.value ? undefined : (draftNow(name) as Form | undefined)
    if (!begun) return
    start.value = begun
    changes.begin({})
  }

  const uploads: FormUploads[] = []
  provide(parts, { draft: name, uploads })

  // Whoever was asked has given the changes up; at the end of a session nobody is.
  onBeforeRouteLeave((to) => {
    if (!endsSession(to) && !isSending.value) giveUp()
  })
  function giveUp(): void {
    for (const one of uploads) one.discard()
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
      !(await changes.isLeaving())
    isWaiting.value = false
    if (!isWhole || (await send(post)) !== 'sent') return false
    begin(draft.value!)
    return true
  }

  return {
    /** Undefined until `begin`. */
    form: draft,
    begin,
    goOn,
    isChanged: changes.isChanged,
    isSending: computed(() => isWaiting.value || isSending.value),
    submit,
  }
}
