import { defineStore } from 'pinia'
import { draftNow, dropDraft, keepDraft } from '@/core/drafts/drafts'
import { coalesce } from '@/core/serial-queue'
import { isQueued } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { waitingWrites } from '@/core/offline/waiting'
import { isUnanswered } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { fetchSurvey, postSurveyAnswers } from './api'
import { surveyCacheKey } from './assessment'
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

interface GivenAnswer {
  questionId: Id
  form: SurveyAnswerForm
}

/** Answers that the portal may lack, by the survey's key. */
const draftOf = (key: string) => `feedback360/${key}`
const unsentOf = (key: string) => draftNow(draftOf(key)) as AnswerForm | undefined

/** So many that aren't handed in yet stay on the phone. */
const mostSurveys = 20

/**
 * Surveys and their answers, on the phone as well: one that was opened once can be answered without a
 * network. Each answer is sent when it is given. When the portal couldn't take one, the whole survey
 * waits in the offline queue.
 */
export const useFeedback360RateStore = defineStore('feedback360Rate', {
  persist: ['cache'],
  state: () => ({
    /** The survey that is open. */
    cacheKey: '',
    /** The one that is being handed in. */
    submitting: '',
    /** Those of which the portal lacks more than the last answer. */
    behind: {} as Record<string, boolean>,
    /** By the surveys' keys. */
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
    /** Whether a whole survey waits for the portal. */
    isAwaited:
      ({ cache }) =>
      (key: string): boolean => {
        const waiting = waitingWrites(useFeedback360RateStore().submitKeptAnswers)
        const answers = Object.values(cache.assessmentsForms[key] ?? {})
        return waiting.some((of) => keyOf(of) === key) && answers.every(isQuestionAnswered)
      },
  },

  actions: {
    /** Without an answer of the portal the copy on the phone serves. */
    async initSurvey(of: SurveyOf) {
      const key = keyOf(of)
      this.cacheKey = key
      this.dropCopies()
      const unsent = unsentOf(key)
      if (unsent) this.behind[key] = true
      try {
        this.keepSurvey(key, await fetchSurvey(of), unsent)
      } catch (error) {
        if (!isUnanswered(error) || !this.cache.surveys[key]) throw error
      }
    },
    closeSurvey(of: SurveyOf) {
      if (this.cacheKey === keyOf(of)) this.cacheKey = ''
      this.dropCopies()
    },

    /** `held` are answers of this phone that the portal may not have yet. */
    keepSurvey(key: string, survey: AssessmentSurvey, held?: AnswerForm) {
      // The last one that was opened stands last.
      delete this.cache.surveys[key]
      this.cache.surveys[key] = survey
      this.cache.assessmentsForms[key] = answerFormOf(survey, held)
    },
    /** What is handed in goes, and so do those that nobody has opened for long. */
    dropCopies() {
      const { surveys, assessmentsForms } = this.cache
      const others = Object.keys(surveys).filter((key) => key !== this.cacheKey)
      const open = others.filter((key) => {
        const { submitted, valid } = surveys[key]!.form
        return !(submitted && valid)
      })
      const kept = new Set([...open.slice(1 - mostSurveys), this.cacheKey])
      for (const key of Object.keys({ ...surveys, ...assessmentsForms })) {
        if (kept.has(key)) continue
        delete surveys[key]
        delete assessmentsForms[key]
      }
    },

    saveAnswer({ questionId, form }: GivenAnswer) {
      if (!this.assessmentForm) return
      this.assessmentForm[questionId] = { ...form }
      keepDraft(draftOf(this.cacheKey), { ...unsentOf(this.cacheKey), [questionId]: form })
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
      await this.deliver(this.cacheKey, String(given.questionId))
    },

    async saveQuestionAndComplete(given: GivenAnswer) {
      this.saveAnswer(given)
      const key = this.cacheKey
      this.submitting = key
      try {
        await this.deliver(key, 'all')
      } finally {
        if (this.submitting === key) this.submitting = ''
      }
    },

    /** What the portal can't take just now goes out by itself later; only a refusal is a failure. */
    async deliver(key: string, part: string) {
      const now = () => send(key, part)
      await sendQuery('set', this.submitKeptAnswers, surveyOf(key), { now }).catch((error) => {
        if (!isQueued(error)) throw error
      })
    },
    /** The offline queue calls it until the portal has answered. */
    async submitKeptAnswers(of: SurveyOf) {
      await send(keyOf(of), 'kept')
    },

    /** Sends single questions, 'all' to hand them in, or what was 'kept'; after a failure always all. */
    async sendSurveyAnswers(key: string, parts: readonly string[]) {
      const { surveys, assessmentsForms } = this.cache
      const isHandedIn = parts.includes('all')
      const unsent = unsentOf(key)
      // The last sending has taken them along.
      if (!unsent && !isHandedIn) return
      const sendsAll = isHandedIn || parts.includes('kept') || this.behind[key]
      const form = Object.entries({ ...assessmentsForms[key], ...unsent })
      const sent: AnswerForm = JSON.parse(
        JSON.stringify(Object.fromEntries(form.filter(([id]) => sendsAll || parts.includes(id)))),
      )
      this.behind[key] = true
      const told = await postSurveyAnswers(surveyOf(key), sent)
      this.behind[key] = false
      const isNewer = ([id, answer]: [string, SurveyAnswerForm]) =>
        JSON.stringify(answer) !== JSON.stringify(sent[id])
      const newer = Object.entries(unsentOf(key) ?? {}).filter(isNewer)
      if (newer.length > 0) keepDraft(draftOf(key), Object.fromEntries(newer))
      else dropDraft(draftOf(key))

      if (!sendsAll) return
      // A portal that has taken them needn't tell what has become of the survey.
      const survey = told ?? (await fetchSurvey(surveyOf(key)).catch(() => null))
      if (!survey) return
      // Nobody is taken away from a question by what was sent behind it.
      const place = surveys[key]?.form.questionIndex
      if (place && !isHandedIn) survey.form.questionIndex = place
      this.keepSurvey(key, survey, assessmentsForms[key])
      if (survey.form.submitted && survey.form.valid) markHandedIn(key)
    },
  },
})

const keyOf = ({ userId, assessmentId }: SurveyOf) => surveyCacheKey(assessmentId, userId)
function surveyOf(key: string): SurveyOf {
  const [assessmentId = '', userId = ''] = key.split('/')
  return { userId, assessmentId }
}

/** By the survey's key: what is still to be sent of it. */
const sendings = new Map<string, { parts: string[]; run: () => Promise<void> }>()

/** What is given while an answer is on its way goes out together in the next call. */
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
