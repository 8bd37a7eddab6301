import { computed, onScopeDispose, reactive, ref } from 'vue'
import { debounce } from '@/core/debounce'
import { keepDraft } from '@/core/drafts/drafts'
import { useDraft } from '@/core/drafts/use-draft'
import { showError } from '@/core/portal/show-error'
import { useNetworkStore } from '@/core/offline/network'
import { OfflineError } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { isUnanswered, RequestError } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { discardFiles, nameOf, runningUploads, resumeFiles, retryFiles } from './answer-files'
import type { ChecklistAnswerEntry, ChecklistAnswers } from './checklist'
import { answersDraft, isDraftUnchanged, openForms } from './kept-answers'
import { useChecklistsStore, type ExamAddress } from './store'

/** The last request of a closed form. A form that opens waits for it, to read the saved answers. */
let leaving: Promise<unknown> = Promise.resolve()
export const whenLeftFormsAreSaved = () => leaving

type Answers = Record<string, ChecklistAnswerEntry>
const copy = (answers: Answers): Answers => JSON.parse(JSON.stringify(answers))

/**
 * Saves the answers of a checklist as they change. Requests go one by one, each with all changes since
 * the form was opened. Unsaved answers survive a restart and are sent later.
 */
export function useAnswers(exam: ExamAddress) {
  const store = useChecklistsStore()
  const network = useNetworkStore()
  const name = answersDraft(exam)
  const { draft: unsaved, isRestored, discard } = useDraft(name, (): Answers => ({}))
  const answers = reactive(copy(unsaved.value))
  /** The number of changes, and how many of them are saved. */
  const changes = ref(isRestored.value ? 1 : 0)
  const saved = ref(0)
  const hasFailed = ref(false)
  let running: Promise<void> | undefined
  /** After clearing or publishing, no draft may be sent. */
  let isFinished = false
  /** After leaving the form the queue sends what is left. */
  let isLeft = false

  /** Bypasses the offline queue, which may be waiting for this form. */
  async function submit(data: ChecklistAnswers): Promise<void> {
    if (network.isOffline) {
      throw new OfflineError(t('services.sendQuery.error_message_get'), false)
    }
    await store.submitChecklistExam({ ...exam, data })
  }

  async function sendDrafts(): Promise<void> {
    hasFailed.value = false
    try {
      for (;;) {
        const sent = changes.value
        const isLast = () => isFinished || isLeft || changes.value === sent
        try {
          await submit({ submitType: 'draft', data: copy(answers) })
          saved.value = sent
        } catch (error) {
          if (!isLast()) continue
          hasFailed.value = true
          throw error
        }
        if (!isLast()) continue
        if (changes.value === sent && isDraftUnchanged(exam, unsaved.value)) discard()
        return
      }
    } finally {
      running = undefined
    }
  }

  /** Resolves when all answers are saved. */
  function save(): Promise<void> {
    typing.cancel()
    return (running ??= sendDrafts())
  }
  const sendChanges = () => sendQuery('set', store.submitKeptAnswers, exam, { isAutosave: true })
  /** Saves in the background. Without an answer the changes wait in the queue; a refusal is shown. */
  function saveInBackground() {
    if (isFinished) return
    void sendChanges().catch((error) => {
      hasFailed.value = saved.value < changes.value
      showError(error)
    })
  }
  const typing = debounce(saveInBackground, 500)

  /** Saves all changes, repeating a failed request once. Rejects if that fails, too. */
  async function settle(): Promise<void> {
    typing.cancel()
    await running?.catch(() => {})
    if (isFinished || saved.value === changes.value) return
    // The queue sends what is left: the checklist may have been cleared since.
    if (isLeft) throw new RequestError('The last answers aren’t saved yet')
    await save()
  }

  function put(questionId: Id, entry: ChecklistAnswerEntry) {
    answers[questionId] = entry
    unsaved.value = copy(answers)
    changes.value += 1
  }

  async function finish(submitType: 'complete' | 'clear'): Promise<void> {
    isFinished = true
    typing.cancel()
    try {
      await running?.catch(() => {})
      await submit({ submitType })
      discard()
      discardFiles(exam)
    } catch (error) {
      isFinished = false
      // The portal may have cleared the form, which still shows its answers.
      if (submitType === 'clear' && isUnanswered(error)) {
        unsaved.value = copy(answers)
        changes.value += 1
      }
      // Answers given meanwhile were held back.
      if (saved.value < changes.value) saveInBackground()
      throw error
    }
  }

  function change(questionId: Id, entry: ChecklistAnswerEntry) {
    put(questionId, { ...answers[questionId], ...entry })
    saveInBackground()
  }

  openForms.set(name, { settle, change, answers })
  void resumeFiles(exam)
  const flush = () => void typing.flush()
  document.addEventListener('visibilitychange', flush)
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', flush)
    openForms.delete(name)
    isLeft = true
    if (isFinished) return
    // Another window with the same checklist may have replaced the draft.
    if (saved.value < changes.value) keepDraft(name, copy(answers))
    const message = t('checklists.components.qv-checklists-detail-side.not-saved')
    leaving = sendChanges().catch(async (error) => showError(error, message, await nameOf(exam)))
  })

  /** Answers before "No information" was checked. */
  const previousAnswers: Answers = {}

  return {
    answers,
    state: computed(() => {
      const files = runningUploads(exam)
      if (hasFailed.value || files.some((file) => file.hasFailed && !file.refusal))
        return 'not-saved'
      if (files.some(({ refusal }) => refusal)) return 'file-refused'
      if (saved.value < changes.value || files.length > 0) return 'saving'
      return changes.value > 0 ? 'saved' : 'auto-save-message'
    }),
    change,
    /** Typed texts are saved after a pause, or by `flush` when the field loses focus. */
    type(questionId: Id, entry: ChecklistAnswerEntry) {
      put(questionId, { ...answers[questionId], ...entry })
      typing()
    },
    flush,
    /** "No information" replaces the answer; unchecking it restores the previous one. */
    mark(questionId: Id, isUnknown: boolean, previous: ChecklistAnswerEntry = {}) {
      if (isUnknown) previousAnswers[questionId] = previous
      put(questionId, { ...(!isUnknown && previousAnswers[questionId]), no_data: isUnknown })
      saveInBackground()
    },
    /** Retries at once instead of waiting for the queue. */
    saveAgain() {
      retryFiles(exam)
      saveInBackground()
    },
    settle,
    /** Sends a request even without changes, as that turns the checklist into a draft. */
    async saveDraft() {
      await settle()
      if (changes.value === 0) await save()
    },
    finish,
  }
}
