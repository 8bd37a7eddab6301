import type { Id } from '@/core/store/entities'
import type { Assessment, AssessmentPerson } from './assessment'

/** A survey is identified by the evaluated person and the campaign. */
export interface SurveyIds {
  userId: Id
  assessmentId: Id
}

export interface SurveyAnswerForm {
  /** The text or the rate. No answer: -1, null or an empty text. */
  value: string | number | null
  answered: boolean
  dont_know: boolean
}

export interface AssessmentQuestion extends SurveyAnswerForm {
  id: Id
  /** 'open' or 'scale'. */
  type: string
  /** HTML. */
  text: string
}

export interface AssessmentSurvey {
  form: {
    assessment: Assessment
    user: AssessmentPerson & { messenger?: boolean | null }
    questions: AssessmentQuestion[]
    /** Counted from 1. */
    questionIndex: number
    /** The survey is completed when it is both submitted and valid. */
    submitted: boolean
    valid: boolean
    assessmentConfiguration: {
      scaleQuestionMinValue: number
      scaleQuestionMaxValue: number
      /** By the scale's value. */
      scaleLabels: Record<string, string> | null
    }
  }
  /** The next colleague to evaluate. */
  nextEvaluating?: { user: { id: Id }; assessment: { id: Id } } | null
  started?: boolean
  /** Instructions, as HTML. */
  startPageText?: string | null
}

/** Answers by question id. */
export type AnswerForm = Record<string, SurveyAnswerForm>

/** A text of blanks counts as an answer. */
export function isQuestionAnswered({ value, answered, dont_know }: SurveyAnswerForm): boolean {
  return answered || dont_know || (value !== null && value !== '' && value !== -1)
}

/** The portal's answers, replaced by local ones that may not have reached it yet. */
export function answerFormOf({ form }: AssessmentSurvey, local: AnswerForm = {}): AnswerForm {
  return Object.fromEntries(
    form.questions.map(({ id, dont_know, answered, value }) => {
      const localAnswer = local[id]
      return [
        id,
        localAnswer && isQuestionAnswered(localAnswer)
          ? localAnswer
          : { dont_know, answered, value },
      ]
    }),
  )
}

export function unansweredIndexes(questions: readonly { id: Id }[], answers: AnswerForm): number[] {
  return questions.flatMap(({ id }, index) => {
    const answer = answers[id]
    return answer && isQuestionAnswered(answer) ? [] : index
  })
}

/** The question after "next"; -1 if all others are answered. */
export function nextIndex(unanswered: readonly number[], active: number, count: number): number {
  const [first] = unanswered
  if (unanswered.length > 1) return active + 1 < count ? active + 1 : first!
  return first === undefined || first === active ? -1 : first
}

/** Applies a change and updates `answered`. */
export function changedAnswer(
  answer: SurveyAnswerForm,
  change: Partial<SurveyAnswerForm>,
): SurveyAnswerForm {
  const { value, dont_know } = { ...answer, ...change }
  const hasValue = typeof value === 'string' ? value.trim() !== '' : value !== null && value !== -1
  return { value, dont_know, answered: hasValue || dont_know }
}
