import { defineStore } from 'pinia'
import { draftNow, keepDraft } from '@/core/drafts/drafts'
import { sendDraft } from '@/core/drafts/send-draft'
import { isQueued } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { latest } from '@/core/latest'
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

/** A survey that is opened again ignores the answer to its first request. */
const loads = latest()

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
      const isNewest = loads.start()
      try {
        const survey = await fetchSurvey(ids)
        if (isNewest()) this.keepSurvey(key, survey, unsent)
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
      await this.deliver(this.cacheKey)
    },

    async saveQuestionAndComplete(given: GivenAnswer) {
      this.saveAnswer(given, true)
      const key = this.cacheKey
      this.submitting = key
      try {
        await this.deliver(key)
      } finally {
        if (this.submitting === key) this.submitting = ''
      }
    },

    /** Without an answer the whole survey is queued; only a refusal throws. */
    async deliver(key: string) {
      const options = { isAutosave: true }
      await sendQuery('set', this.submitKeptAnswers, surveyOf(key), options).catch((error) => {
        if (!isQueued(error)) throw error
        keepDraft(draftOf(key), { ...this.cache.assessmentsForms[key], ...unsentOf(key) })
      })
    },

    /** Called by the offline queue until the portal has answered. */
    async submitKeptAnswers(ids: SurveyIds) {
      const key = keyOf(ids)
      const { surveys, assessmentsForms } = this.cache
      // The portal submits a survey that is sent as a whole.
      const sent = await sendDraft(draftOf(key), async (answers: AnswerForm) => ({
        isWhole: Object.keys(answers).length >= (surveys[key]?.form.questions.length ?? 0),
        survey: await postSurveyAnswers(surveyOf(key), answers),
      }))
      if (!sent?.isWhole) return
      // Some portals answer without the survey.
      const survey = sent.survey ?? (await fetchSurvey(surveyOf(key)).catch(() => null))
      if (!survey) return
      // The user stays at the current question.
      const questionIndex = surveys[key]?.form.questionIndex
      if (questionIndex && this.submitting !== key) survey.form.questionIndex = questionIndex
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
