import { computed, onScopeDispose, ref } from 'vue'
import { debounce } from '@/core/debounce'
import { draftNow, keepDraft } from '@/core/drafts/drafts'
import { enqueue } from '@/core/offline/enqueue'
import { awaited } from '@/core/offline/outcomes'
import { sendQuery } from '@/core/offline/send-query'
import { waitingRequests } from '@/core/offline/waiting'
import { isUnanswered } from '@/core/portal/http'
import { showError } from '@/core/portal/show-error'
import { useIsMounted } from '@/core/router/is-mounted'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { discardFiles, nameOf, runningUploads, resumeFiles, retryFiles } from './answer-files'
import type { ChecklistAnswerEntry } from './checklist'
import { answersDraft, useChecklistsStore, type Answers, type ExamAddress } from './store'

/**
 * The answers of an open checklist. Each change goes into its draft, which the offline queue sends: the form only
 * shows what has become of it.
 */
export function useAnswers(exam: ExamAddress) {
  const store = useChecklistsStore()
  const name = answersDraft(exam)
  const answers = store.openForm(exam)
  const isUnsent = () => draftNow(name) !== undefined
  const requests = () =>
    waitingRequests(store.submitKeptAnswers).filter(({ query }) =>
      sameId(query.examId, exam.examId),
    )
  const isSending = () => requests().some(({ id }) => awaited.has(id))

  const send = () => sendQuery('set', store.submitKeptAnswers, exam, { isAutosave: true })
  const isMounted = useIsMounted()
  const sendInBackground = () => {
    const message = t('checklists.components.qv-checklists-detail-side.not-saved')
    void send().catch(async (error) =>
      showError(error, message, isMounted() ? '' : await nameOf(exam)),
    )
  }

  /** Typed texts are sent after a pause. */
  const isTyping = ref(false)
  const typing = debounce(() => {
    isTyping.value = false
    sendInBackground()
  }, 500)
  const flush = () => typing.flush()

  function change(questionId: Id, entry: ChecklistAnswerEntry) {
    store.keepAnswer(exam, questionId, { ...answers[questionId], ...entry })
    sendInBackground()
  }

  // Answers given before a restart.
  if (isUnsent()) void send().catch(() => {})
  void resumeFiles(exam)
  document.addEventListener('visibilitychange', flush)
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', flush)
    typing.cancel()
    store.closeForm(exam, answers)
    if (isUnsent()) sendInBackground()
  })

  /** Resolves when all answers are saved. */
  async function settle() {
    if (isUnsent()) await sendQuery('post', store.submitKeptAnswers, exam)
  }

  /** Answers before "No information" was checked. */
  const previousAnswers: Answers = {}

  return {
    answers,
    state: computed(() => {
      const files = runningUploads(exam)
      const isWaiting = isUnsent() && !isTyping.value && !isSending()
      if (isWaiting || files.some((file) => file.hasFailed && !file.refusal)) return 'not-saved'
      if (files.some(({ refusal }) => refusal)) return 'file-refused'
      if (isUnsent() || files.length > 0) return 'saving'
      return Object.keys(answers).length > 0 ? 'saved' : 'auto-save-message'
    }),
    change,
    /** Typed texts are saved after a pause, or by `flush` when the field loses focus. */
    type(questionId: Id, entry: ChecklistAnswerEntry) {
      store.keepAnswer(exam, questionId, { ...answers[questionId], ...entry })
      // For an app that ends before the pause. Those on their way may lack the newest words.
      if (requests().every(({ id }) => awaited.has(id)))
        enqueue(store.submitKeptAnswers, exam, { isDurable: true })
      isTyping.value = true
      typing()
    },
    flush,
    /** "No information" replaces the answer; unchecking it restores the previous one. */
    mark(questionId: Id, isUnknown: boolean, previous: ChecklistAnswerEntry = {}) {
      if (isUnknown) previousAnswers[questionId] = previous
      const entry = { ...(!isUnknown && previousAnswers[questionId]), no_data: isUnknown }
      store.keepAnswer(exam, questionId, entry)
      sendInBackground()
    },
    /** Retries at once instead of waiting for the queue. */
    saveAgain() {
      retryFiles(exam)
      sendInBackground()
    },
    settle,
    /** Sends a request even without changes, as that turns the checklist into a draft. */
    async saveDraft() {
      await settle()
      if (Object.keys(answers).length > 0) return
      const data = { submitType: 'draft', data: {} } as const
      await sendQuery('post', store.submitChecklistExam, { ...exam, data })
    },
    async finish(submitType: 'complete' | 'clear') {
      try {
        await sendQuery('post', store.finishExam, { ...exam, submitType })
        discardFiles(exam)
      } catch (error) {
        // The portal may have cleared the form, which still shows its answers.
        if (submitType === 'clear' && isUnanswered(error)) {
          keepDraft(name, answers)
          sendInBackground()
        }
        throw error
      }
    },
  }
}
