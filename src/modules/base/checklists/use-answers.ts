import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { debounce } from '@/core/debounce'
import { tellFailure } from '@/core/messages/tell-failure'
import { useNetworkStore } from '@/core/offline/network'
import { OfflineError } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { isHttpError } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import type { ChecklistAnswerEntry, ChecklistAnswers } from './checklist'
import { useChecklistsStore, type ExamAddress } from './store'

/** The last draft of a form that was left; who opens it again reads what came of it. */
let leaving: Promise<unknown> = Promise.resolve()
export const whenLeftFormsAreSaved = () => leaving

/**
 * The answers of a checklist that is being filled, saved as they change: one draft after the other,
 * each with everything that has changed since the form was opened. The portal keeps the rest.
 */
export function useAnswers(exam: ExamAddress) {
  const store = useChecklistsStore()
  const network = useNetworkStore()
  const answers = reactive<Record<string, ChecklistAnswerEntry>>({})
  /** How many changes there were, and how many of them the portal has. */
  const changes = ref(0)
  const stored = ref(0)
  const hasFailed = ref(false)
  let running: Promise<void> | undefined
  /** Cleared or published: no draft may follow. */
  let isOver = false

  const submit = (data: ChecklistAnswers) =>
    sendQuery('post', store.submitChecklistExam, { ...exam, data })
  const draft = (): ChecklistAnswers => ({
    submitType: 'draft',
    data: JSON.parse(JSON.stringify(answers)),
  })

  async function sendDrafts(): Promise<void> {
    hasFailed.value = false
    try {
      for (;;) {
        const sent = changes.value
        const isLast = () => isOver || changes.value === sent
        try {
          // oxlint-disable-next-line no-await-in-loop -- an older draft must not overtake a newer one
          await submit(draft())
          stored.value = sent
        } catch (error) {
          if (!isLast()) continue
          hasFailed.value = true
          throw error
        }
        if (isLast()) return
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
  /** The page shows by itself what isn't saved; only the portal's reasons are told. */
  function saveQuietly() {
    if (isOver) return
    void save().catch((error) => {
      if (isHttpError(error) && error.response) tellFailure(error)
    })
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
    changes.value += 1
  }

  async function finish(submitType: 'complete' | 'clear'): Promise<void> {
    isOver = true
    typing.cancel()
    try {
      await running?.catch(() => {})
      await submit({ submitType })
    } catch (error) {
      isOver = false
      // What was answered meanwhile waits no longer.
      if (stored.value < changes.value) saveQuietly()
      throw error
    }
  }

  watch(
    () => network.isOffline,
    (isOffline) => {
      if (!isOffline && stored.value < changes.value) saveQuietly()
    },
  )

  onScopeDispose(() => {
    if (!isOver) leaving = settle().catch(leaveToQueue)
  })
  /** Nobody is there to try again: without a network the answers wait for it. */
  async function leaveToQueue(error: unknown) {
    try {
      if (!(error instanceof OfflineError)) throw error
      await sendQuery('set', store.submitChecklistExam, { ...exam, data: draft() })
    } catch (reason) {
      tellFailure(reason, t('checklists.components.qv-checklists-detail-side.not-saved'))
    }
  }

  return {
    answers,
    /** What the user should know of it. */
    state: computed(() => {
      if (hasFailed.value) return 'not-saved'
      if (stored.value < changes.value) return 'saving'
      return changes.value > 0 ? 'saved' : 'auto-save-message'
    }),
    change(questionId: Id, entry: ChecklistAnswerEntry) {
      put(questionId, { ...answers[questionId], ...entry })
      saveQuietly()
    },
    /** Words are saved when the typing rests or their field is left (`rest`). */
    type(questionId: Id, entry: ChecklistAnswerEntry) {
      put(questionId, { ...answers[questionId], ...entry })
      typing()
    },
    rest: () => void typing.flush(),
    /** The checker can or can't tell: nothing else is said of the question then. */
    mark(questionId: Id, isUnknown: boolean) {
      put(questionId, { no_data: isUnknown })
      saveQuietly()
    },
    saveQuietly,
    settle,
    /** Also without a change: the checklist becomes a draft. */
    async saveDraft() {
      await settle()
      if (changes.value === 0) await save()
    },
    finish,
  }
}
