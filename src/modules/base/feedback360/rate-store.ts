import { defineStore } from 'pinia'
import { tellFailure } from '@/core/messages/tell-failure'
import { isCancel, isHttpError } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { fetchSurvey, postSurveyAnswers } from './api'
import { surveyCacheKey } from './assessment'
import { inTurn } from './in-turn'
import { markHandedIn } from './store'
import {
  answerFormOf,
  isQuestionAnswered,
  nextIndex,
  unansweredIndexes,
  type AnswerForm,
  type AssessmentQuestion,
  type AssessmentSurvey,
  type SurveyAnswerForm,
  type SurveyOf,
} from './survey'

/** A survey whose answers, all of them, have yet to reach the portal. */
interface WaitingSurvey extends SurveyOf {
  /** The portal didn't take them. They stay, and are sent again when the network returns. */
  isRefused?: boolean
}

interface GivenAnswer {
  questionId: Id
  form: SurveyAnswerForm
}

/** The request got no answer: no connection, or none in time. */
const isUnanswered = (error: unknown) =>
  isHttpError(error) && !isCancel(error) && error.response === undefined

/**
 * Surveys and their answers, on the phone as well: one that was opened once can be answered without a
 * network. Each answer is sent when it is given. What got no answer of the portal waits, and then the
 * whole survey is sent: at the next start, when the network returns and when the lists are opened.
 */
export const useFeedback360RateStore = defineStore('feedback360Rate', {
  persist: ['cache'],
  // Answers that wait belong to the person, whatever language they read.
  outlives: 'language',
  state: () => ({
    /** The survey that is open. */
    cacheKey: '',
    /** The one that is being handed in. */
    submitting: '',
    /** By the surveys' keys. */
    cache: {
      surveys: {} as Record<string, AssessmentSurvey>,
      assessmentsForms: {} as Record<string, AnswerForm>,
      formsWaitingSubmit: {} as Record<string, WaitingSurvey>,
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
    /** Counted from 0; a place outside the survey counts as its nearest question. */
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
    /** All is answered, and the portal has it or will get it. */
    isAssesmentCompleted(): boolean {
      if (!this.survey || this.assessmentHasUnansweredQuestions) return false
      const { submitted, valid } = this.survey.form
      return (submitted && valid) || this.isAwaited(this.cacheKey)
    },
    isAssesmentOfflineSubmit(): boolean {
      return this.isAssesmentCompleted && this.isAwaited(this.cacheKey)
    },
    nextEvaluating(): SurveyOf | undefined {
      const next = this.survey?.nextEvaluating
      return next ? { userId: next.user.id, assessmentId: next.assessment.id } : undefined
    },
    /** Whether a whole survey waits for the network. */
    isAwaited:
      ({ cache }) =>
      (key: string): boolean => {
        const waiting = cache.formsWaitingSubmit[key]
        const answers = Object.values(cache.assessmentsForms[key] ?? {})
        return Boolean(waiting && !waiting.isRefused && answers.every(isQuestionAnswered))
      },
  },

  actions: {
    /** Without an answer of the portal the copy on the phone serves. */
    async initSurvey({ userId, assessmentId }: SurveyOf) {
      const key = surveyCacheKey(assessmentId, userId)
      this.cacheKey = key
      try {
        const isAhead = key in this.cache.formsWaitingSubmit || sending.isBusy(key)
        this.keepSurvey(key, await fetchSurvey({ userId, assessmentId }), isAhead)
      } catch (error) {
        if (!isUnanswered(error) || !this.cache.surveys[key]) throw error
      }
    },

    /** `isAhead`: the phone knows answers that the portal may not have yet. */
    keepSurvey(key: string, survey: AssessmentSurvey, isAhead: boolean) {
      const held = isAhead ? this.cache.assessmentsForms[key] : undefined
      this.cache.surveys[key] = survey
      this.cache.assessmentsForms[key] = answerFormOf(survey, held)
    },

    saveAnswer({ questionId, form }: GivenAnswer) {
      if (this.assessmentForm) this.assessmentForm[questionId] = { ...form }
    },

    setQuestionIndex(index: number) {
      if (this.survey) this.survey.form.questionIndex = index + 1
    },

    /** The next question shows at once; the answer is sent behind it. */
    async saveQuestionAndGoToNext(given: GivenAnswer) {
      this.saveAnswer(given)
      const next = this.nextQuestionIndex
      if (next < 0) return
      this.setQuestionIndex(next)
      await sending.ask(this.cacheKey, String(given.questionId))
    },

    async saveQuestionAndComplete(given: GivenAnswer) {
      this.saveAnswer(given)
      const key = this.cacheKey
      this.submitting = key
      try {
        await sending.ask(key, 'all')
      } finally {
        if (this.submitting === key) this.submitting = ''
      }
    },

    /** Sends questions of a survey, or all; once something waits, always all. */
    async sendSurveyAnswers(key: string, parts: readonly string[]) {
      const { surveys, assessmentsForms, formsWaitingSubmit: waiting } = this.cache
      const form = assessmentsForms[key] ?? {}
      const of = waiting[key] ?? surveyOf(surveys[key])
      if (!of) return
      const isWhole = key in waiting || parts.includes('all')
      const answers = Object.entries(form).filter(([id]) => isWhole || parts.includes(id))
      if (answers.length === 0) return
      try {
        const survey = await postSurveyAnswers(of, Object.fromEntries(answers))
        if (!isWhole) return
        delete this.cache.formsWaitingSubmit[key]
        if (!survey) return
        // Nobody is taken away from a question by what was sent behind it.
        const place = surveys[key]?.form.questionIndex
        if (place && !parts.includes('all')) survey.form.questionIndex = place
        this.keepSurvey(key, survey, true)
        if (survey.form.submitted && survey.form.valid) markHandedIn(key)
      } catch (error) {
        if (isUnanswered(error)) this.cache.formsWaitingSubmit[key] = { ...of, isRefused: false }
        else {
          const refused = !isCancel(error) && this.cache.formsWaitingSubmit[key]
          if (refused) refused.isRefused = true
          throw error
        }
      }
    },

    /** Sends what waits. Refused surveys only when `isOnline` is news: each time they are told of. */
    async updateRequestsQueue({
      isOnline,
      isNews = true,
    }: {
      isOnline: boolean
      isNews?: boolean
    }) {
      if (!isOnline) return
      const keys = Object.entries(this.cache.formsWaitingSubmit)
        .filter(([, { isRefused }]) => isNews || !isRefused)
        .map(([key]) => key)
      await Promise.all(keys.map((key) => sending.ask(key, 'waiting').catch(tellFailure)))
    },
  },
})

const surveyOf = (survey?: AssessmentSurvey): SurveyOf | undefined =>
  survey && { userId: survey.form.user.id, assessmentId: survey.form.assessment.id }

const sending = inTurn((key: string, parts: string[]) =>
  useFeedback360RateStore().sendSurveyAnswers(key, parts),
)
