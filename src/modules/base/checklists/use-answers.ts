import { computed, onScopeDispose, reactive, ref } from 'vue'
import { debounce } from '@/core/debounce'
import { useDraft } from '@/core/drafts/use-draft'
import { showError } from '@/core/portal/show-error'
import { useNetworkStore } from '@/core/offline/network'
import { OfflineError } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import { discardFiles, nameOf, openFiles, resumeFiles, retryFiles } from './answer-files'
import type { ChecklistAnswerEntry, ChecklistAnswers } from './checklist'
import { answersDraft, areAllKept, openForms } from './kept-answers'
import { useChecklistsStore, type ExamAddress } from './store'

/** The last draft of a form that was left; who opens it again reads what came of it. */
let leaving: Promise<unknown> = Promise.resolve()
export const whenLeftFormsAreSaved = () => leaving

type Answers = Record<string, ChecklistAnswerEntry>
const copy = (answers: Answers): Answers => JSON.parse(JSON.stringify(answers))

/**
 * The answers of a checklist that is being filled, saved as they change: one draft after the other,
 * each with everything that has changed since the form was opened. The portal keeps the rest. What it
 * lacks outlives a restart, and goes out by itself.
 */
export function useAnswers(exam: ExamAddress) {
  const store = useChecklistsStore()
  const network = useNetworkStore()
  const name = answersDraft(exam)
  const { draft: unsaved, isRestored, discard } = useDraft(name, (): Answers => ({}))
  const answers = reactive(copy(unsaved.value))
  /** How many changes there were, and how many of them the portal has. */
  const changes = ref(isRestored.value ? 1 : 0)
  const stored = ref(0)
  const hasFailed = ref(false)
  let running: Promise<void> | undefined
  /** Cleared or published: no draft may follow. */
  let isOver = false

  /** Not through the offline queue, which may be waiting for this form. */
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
        const isLast = () => isOver || changes.value === sent
        try {
          // An older draft must not overtake a newer one.
          await submit({ submitType: 'draft', data: copy(answers) })
          stored.value = sent
        } catch (error) {
          if (!isLast()) continue
          hasFailed.value = true
          throw error
        }
        if (!isLast()) continue
        if (areAllKept(exam, unsaved.value)) discard()
        return
      }
    } finally {
      running = undefined
    }
  }

  /** Resolves once the portal has the newest answers. */
  function save(): Promise<void> {
    typing.cancel()
    return (running ??= sendDrafts())
  }
  const sendNow = (now: () => Promise<void>) =>
    sendQuery('set', store.submitKeptAnswers, exam, { now })
  /** The page shows by itself what isn't saved; what the portal can't take now waits, a refusal is told. */
  function saveQuietly() {
    if (!isOver) void sendNow(save).catch(showError)
  }
  const typing = debounce(saveQuietly, 500)

  /** The same, for what must not go on without it: what failed is tried once more. */
  async function settle(): Promise<void> {
    typing.cancel()
    await running?.catch(() => {})
    if (stored.value < changes.value) await save()
  }

  function put(questionId: Id, entry: ChecklistAnswerEntry) {
    answers[questionId] = entry
    unsaved.value = copy(answers)
    changes.value += 1
  }

  async function finish(submitType: 'complete' | 'clear'): Promise<void> {
    isOver = true
    typing.cancel()
    try {
      await running?.catch(() => {})
      await submit({ submitType })
      discard()
      discardFiles(exam)
    } catch (error) {
      isOver = false
      // What was answered meanwhile waits no longer.
      if (stored.value < changes.value) saveQuietly()
      throw error
    }
  }

  function change(questionId: Id, entry: ChecklistAnswerEntry) {
    put(questionId, { ...answers[questionId], ...entry })
    saveQuietly()
  }

  openForms.set(name, { settle, change, answers })
  void resumeFiles(exam)
  const rest = () => void typing.flush()
  document.addEventListener('visibilitychange', rest)
  onScopeDispose(() => {
    document.removeEventListener('visibilitychange', rest)
    openForms.delete(name)
    if (isOver) return
    const message = t('checklists.components.qv-checklists-detail-side.not-saved')
    leaving = sendNow(settle).catch(async (error) => showError(error, message, await nameOf(exam)))
  })

  /** What was answered before the checker couldn't tell. */
  const before: Answers = {}

  return {
    answers,
    /** What the user should know of it. */
    state: computed(() => {
      const files = openFiles(exam)
      if (hasFailed.value || files.some((file) => file.hasFailed && !file.refusal))
        return 'not-saved'
      if (files.some(({ refusal }) => refusal)) return 'refused'
      if (stored.value < changes.value || files.length > 0) return 'saving'
      return changes.value > 0 ? 'saved' : 'auto-save-message'
    }),
    change,
    /** Words are saved when the typing rests or their field is left (`rest`). */
    type(questionId: Id, entry: ChecklistAnswerEntry) {
      put(questionId, { ...answers[questionId], ...entry })
      typing()
    },
    rest,
    /** Nothing else is said of a question while the checker can't tell; the former answer is there again after it. */
    mark(questionId: Id, isUnknown: boolean, former: ChecklistAnswerEntry = {}) {
      if (isUnknown) before[questionId] = former
      put(questionId, { ...(!isUnknown && before[questionId]), no_data: isUnknown })
      saveQuietly()
    },
    /** For whoever doesn't want to wait until it is tried once more. */
    saveAgain() {
      retryFiles(exam)
      saveQuietly()
    },
    settle,
    /** Also without a change: the checklist becomes a draft. */
    async saveDraft() {
      await settle()
      if (changes.value === 0) await save()
    },
    finish,
  }
}
