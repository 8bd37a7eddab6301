import { defineStore } from 'pinia'
import { tellFailure } from '@/core/messages/tell-failure'
import { isCancel, isHttpError } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { fetchSurvey, postSurveyAnswers } from './api'
import { surveyCacheKey } from './assessment'
import { inBatches } from './batches'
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

/** A survey of which the portal may lack answers. */
interface WaitingSurvey extends SurveyOf {
  /**
   * 'sending': some are on their way for the first time; if the app ends before they arrive, they wait.
   * 'waiting': there was no answer, so all of them are sent again. 'refused': the portal didn't take
   * them; they stay, and are offered again when the network returns. 'held': the portal refused an answer
   * of somebody who was there and heard of it; it goes with the next one, or quietly when the network returns.
   */
  state: 'sending' | 'waiting' | 'refused' | 'held'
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
        return waiting?.state === 'waiting' && answers.every(isQuestionAnswered)
      },
  },

  actions: {
    /** Without an answer of the portal the copy on the phone serves. */
    async initSurvey({ userId, assessmentId }: SurveyOf) {
      const key = surveyCacheKey(assessmentId, userId)
      this.cacheKey = key
      try {
        const isAhead = key in this.cache.formsWaitingSubmit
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
      await send(this.cacheKey, String(given.questionId))
    },

    async saveQuestionAndComplete(given: GivenAnswer) {
      this.saveAnswer(given)
      const key = this.cacheKey
      this.submitting = key
      try {
        await send(key, 'all')
      } finally {
        if (this.submitting === key) this.submitting = ''
      }
    },

    /** Sends single questions or 'all'; once something waits, always all. */
    async sendSurveyAnswers(key: string, parts: readonly string[]) {
      const { surveys, assessmentsForms, formsWaitingSubmit: waiting } = this.cache
      const known = waiting[key]
      const of = known ?? surveyOf(surveys[key])
      const isWhole = known !== undefined || parts.includes('all')
      const answers = Object.entries(assessmentsForms[key] ?? {}).filter(
        ([id]) => isWhole || parts.includes(id),
      )
      if (!of || answers.length === 0) return
      if (!known) waiting[key] = { ...of, state: 'sending' }
      try {
        const survey = await postSurveyAnswers(of, Object.fromEntries(answers))
        delete waiting[key]
        if (!isWhole || !survey) return
        // Nobody is taken away from a question by what was sent behind it.
        const place = surveys[key]?.form.questionIndex
        if (place && !parts.includes('all')) survey.form.questionIndex = place
        this.keepSurvey(key, survey, true)
        if (survey.form.submitted && survey.form.valid) markHandedIn(key)
      } catch (error) {
        if (isUnanswered(error)) waiting[key] = { ...of, state: 'waiting' }
        else {
          const isHeld = !known || known.state === 'held'
          waiting[key] = { ...of, state: isHeld ? 'held' : 'refused' }
          throw error
        }
      }
    },

    /** Sends what waits, and tells what the portal refuses unless the person has heard of it. */
    async updateRequestsQueue({ withRefused }: { withRefused: boolean }) {
      const surveys = Object.entries(this.cache.formsWaitingSubmit).filter(
        ([, { state }]) => withRefused || (state !== 'refused' && state !== 'held'),
      )
      await Promise.all(
        surveys.map(([key, { state }]) =>
          send(key, 'waiting').catch((error) => {
            if (state !== 'held') tellFailure(error)
          }),
        ),
      )
    },
  },
})

const surveyOf = (survey?: AssessmentSurvey): SurveyOf | undefined =>
  survey && { userId: survey.form.user.id, assessmentId: survey.form.assessment.id }

const send = inBatches((key: string, parts: string[]) =>
  useFeedback360RateStore().sendSurveyAnswers(key, parts),
)
