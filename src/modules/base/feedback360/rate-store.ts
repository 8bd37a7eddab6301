import { defineStore } from 'pinia'
import { draftNow, dropDraft, keepDraft } from '@/core/drafts/drafts'
import { coalesce } from '@/core/serial-queue'
import { isQueued } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { waitingPayloads } from '@/core/offline/waiting'
import { isUnanswered } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { fetchSurvey, postSurveyAnswers } from './api'
import { surveyCacheKey } from './assessment'
import { markSubmitted } from './store'
import {
  answerFormOf,
  isQuestionAnswered,
  nextIndex,
  unansweredIndexes,
  type AnswerForm,
  type AssessmentQuestion,
  type AssessmentSurvey,
  type SurveyAnswerForm,
  type SurveyIds,
} from './survey'

interface GivenAnswer {
  questionId: Id
  form: SurveyAnswerForm
}

/** Unsent answers are kept as a draft. */
const draftOf = (key: string) => `feedback360/${key}`
const unsentOf = (key: string) => draftNow(draftOf(key)) as AnswerForm | undefined

/** The number of unfinished surveys kept on the phone. */
const maxSurveys = 20

/**
 * Surveys and their answers. They are kept on the phone, so that a survey opened once can be answered
 * offline. Each answer is sent at once; after a failure the whole survey waits in the offline queue.
 */
export const useFeedback360RateStore = defineStore('feedback360Rate', {
  persist: ['cache'],
  state: () => ({
    /** The key of the open survey. */
    cacheKey: '',
    /** The key of the survey being submitted. */
    submitting: '',
    /** Surveys with a failed or unfinished request: the next one sends all answers. */
    needsFullSend: {} as Record<string, boolean>,
    /** Both by survey key. */
    cache: {
      surveys: {} as Record<string, AssessmentSurvey>,
      assessmentsForms: {} as Record<string, AnswerForm>,
    },
  }),

  getters: {
    survey: ({ cache, cacheKey }): AssessmentSurvey | null => cache.surveys[cacheKey] ?? null,
    assessment(): AssessmentSurvey['form']['assessment'] | undefined {
      return this.survey?.form.assessment
    },
    assessmentUser(): AssessmentSurvey['form']['user'] | undefined {
      return this.survey?.form.user
    },
    assessmentQuestions(): AssessmentQuestion[] {
      return this.survey?.form.questions ?? []
    },
    assessmentConfig(): AssessmentSurvey['form']['assessmentConfiguration'] | undefined {
      return this.survey?.form.assessmentConfiguration
    },
    assessmentForm: ({ cache, cacheKey }): AnswerForm | undefined =>
      cache.assessmentsForms[cacheKey],
    /** Counted from 0, and limited to existing questions. */
    activeQuestionIndex(): number {
      const index = (this.survey?.form.questionIndex ?? 1) - 1
      return Math.max(0, Math.min(index, this.assessmentQuestions.length - 1))
    },
    activeQuestion(): AssessmentQuestion | null {
      return this.assessmentQuestions[this.activeQuestionIndex] ?? null
    },
    assessmentUnansweredQuestionIndexes(): number[] {
      return this.assessmentForm
        ? unansweredIndexes(this.assessmentQuestions, this.assessmentForm)
        : []
    },
    assessmentHasUnansweredQuestions(): boolean {
      return this.assessmentUnansweredQuestionIndexes.length > 0
    },
    nextQuestionIndex(): number {
      return nextIndex(
        this.assessmentUnansweredQuestionIndexes,
        this.activeQuestionIndex,
        this.assessmentQuestions.length,
      )
    },
    isCompleteSurveySubmitting: ({ submitting, cacheKey }) =>
      submitting !== '' && submitting === cacheKey,
    /** All questions are answered, and the survey is submitted or waits in the queue. */
    isAssesmentCompleted(): boolean {
      if (!this.survey || this.assessmentHasUnansweredQuestions) return false
      const { submitted, valid } = this.survey.form
      return (submitted && valid) || this.isSubmitQueued(this.cacheKey)
    },
    isAssesmentOfflineSubmit(): boolean {
      return this.isAssesmentCompleted && this.isSubmitQueued(this.cacheKey)
    },
    nextEvaluating(): SurveyIds | undefined {
      const next = this.survey?.nextEvaluating
      return next ? { userId: next.user.id, assessmentId: next.assessment.id } : undefined
    },
    /** Whether a fully answered survey waits in the offline queue. */
    isSubmitQueued:
      ({ cache }) =>
      (key: string): boolean => {
        const waiting = waitingPayloads(useFeedback360RateStore().submitKeptAnswers)
        const answers = Object.values(cache.assessmentsForms[key] ?? {})
        return waiting.some((ids) => keyOf(ids) === key) && answers.every(isQuestionAnswered)
      },
  },

  actions: {
    /** Falls back to the copy on the phone if the portal doesn't answer. */
    async initSurvey(ids: SurveyIds) {
      const key = keyOf(ids)
      this.cacheKey = key
      this.dropCopies()
      const unsent = unsentOf(key)
      if (unsent) this.needsFullSend[key] = true
      try {
        this.keepSurvey(key, await fetchSurvey(ids), unsent)
      } catch (error) {
        if (!isUnanswered(error) || !this.cache.surveys[key]) throw error
      }
    },
    closeSurvey(ids: SurveyIds) {
      if (this.cacheKey === keyOf(ids)) this.cacheKey = ''
      this.dropCopies()
    },

    /** `localAnswers` may not have reached the portal yet. */
    keepSurvey(key: string, survey: AssessmentSurvey, localAnswers?: AnswerForm) {
      // Moves the survey to the end: `dropCopies` drops the oldest first.
      delete this.cache.surveys[key]
      this.cache.surveys[key] = survey
      this.cache.assessmentsForms[key] = answerFormOf(survey, localAnswers)
    },
    /** Drops submitted surveys and the oldest of the others. */
    dropCopies() {
      const { surveys, assessmentsForms } = this.cache
      const others = Object.keys(surveys).filter((key) => key !== this.cacheKey)
      const open = others.filter((key) => {
        const { submitted, valid } = surveys[key]!.form
        return !(submitted && valid)
      })
      const kept = new Set([...open.slice(1 - maxSurveys), this.cacheKey])
      for (const key of Object.keys({ ...surveys, ...assessmentsForms })) {
        if (kept.has(key)) continue
        delete surveys[key]
        delete assessmentsForms[key]
      }
    },

    saveAnswer({ questionId, form }: GivenAnswer, isLast = false) {
      if (!this.assessmentForm) return
      this.assessmentForm[questionId] = { ...form }
      // The portal only submits a survey that is sent as a whole. Its copy may be gone by then.
      const unsent = isLast ? this.assessmentForm : unsentOf(this.cacheKey)
      keepDraft(draftOf(this.cacheKey), { ...unsent, [questionId]: form })
    },

    setQuestionIndex(index: number) {
      if (this.survey) this.survey.form.questionIndex = index + 1
    },

    /** Shows the next question without waiting for the request. */
    async saveQuestionAndGoToNext(given: GivenAnswer) {
      this.saveAnswer(given)
      const next = this.nextQuestionIndex
      if (next < 0) return
      this.setQuestionIndex(next)
      await this.deliver(this.cacheKey, String(given.questionId))
    },

    async saveQuestionAndComplete(given: GivenAnswer) {
      this.saveAnswer(given, true)
      const key = this.cacheKey
      this.submitting = key
      try {
        await this.deliver(key, 'all')
      } finally {
        if (this.submitting === key) this.submitting = ''
      }
    },

    /** Without an answer the survey is queued; only a refusal throws. */
    async deliver(key: string, part: string) {
      const now = () => send(key, part)
      await sendQuery('set', this.submitKeptAnswers, surveyOf(key), { now }).catch((error) => {
        if (!isQueued(error)) throw error
      })
    },
    /** Called by the offline queue until the portal has answered. */
    async submitKeptAnswers(ids: SurveyIds) {
      await send(keyOf(ids), 'unsent')
    },

    /**
     * `parts` are question ids, 'all' to submit the survey, or 'unsent' for all unsent answers. After a
     * failure all answers are sent.
     */
    async sendSurveyAnswers(key: string, parts: readonly string[]) {
      const { surveys, assessmentsForms } = this.cache
      const isSubmit = parts.includes('all')
      const unsent = unsentOf(key)
      // An earlier request has already included these answers.
      if (!unsent && !isSubmit) return
      const sendsAll = isSubmit || parts.includes('unsent') || this.needsFullSend[key]
      const form = Object.entries({ ...assessmentsForms[key], ...unsent })
      const sent: AnswerForm = JSON.parse(
        JSON.stringify(Object.fromEntries(form.filter(([id]) => sendsAll || parts.includes(id)))),
      )
      this.needsFullSend[key] = true
      const answer = await postSurveyAnswers(surveyOf(key), sent)
      this.needsFullSend[key] = false
      const changedSince = Object.entries(unsentOf(key) ?? {}).filter(
        ([id, form]) => JSON.stringify(form) !== JSON.stringify(sent[id]),
      )
      if (changedSince.length > 0) keepDraft(draftOf(key), Object.fromEntries(changedSince))
      else dropDraft(draftOf(key))

      if (!sendsAll) return
      // Some portals answer without the survey.
      const survey = answer ?? (await fetchSurvey(surveyOf(key)).catch(() => null))
      if (!survey) return
      // The user stays at the current question.
      const questionIndex = surveys[key]?.form.questionIndex
      if (questionIndex && !isSubmit) survey.form.questionIndex = questionIndex
      this.keepSurvey(key, survey, assessmentsForms[key])
      if (survey.form.submitted && survey.form.valid) markSubmitted(key)
    },
  },
})

const keyOf = ({ userId, assessmentId }: SurveyIds) => surveyCacheKey(assessmentId, userId)
function surveyOf(key: string): SurveyIds {
  const [assessmentId = '', userId = ''] = key.split('/')
  return { userId, assessmentId }
}

/** Parts still to be sent, by survey key. */
const sendings = new Map<string, { parts: string[]; run: () => Promise<void> }>()

/** Answers given during a request are sent together in the next one. */
function send(key: string, part: string): Promise<void> {
  let sending = sendings.get(key)
  if (!sending) {
    const parts: string[] = []
    const run = coalesce(() => useFeedback360RateStore().sendSurveyAnswers(key, parts.splice(0)))
    sendings.set(key, (sending = { parts, run }))
  }
  sending.parts.push(part)
  return sending.run()
}
