import type { Id } from '@/core/store/entities'
import type { Assessment, AssessmentPerson } from './assessment'

/** Who is evaluated, in which campaign. */
export interface SurveyOf {
  userId: Id
  assessmentId: Id
}

/** The answer to one question. */
export interface SurveyAnswerForm {
  /** The text, or the place on the scale; -1, null and an empty text are none. */
  value: string | number | null
  answered: boolean
  /** "I don't have information". */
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
    /** Handed in, and accepted. */
    submitted: boolean
    valid: boolean
    assessmentConfiguration: {
      scaleQuestionMinValue: number
      scaleQuestionMaxValue: number
      /** By the value of the scale. */
      scaleLabels: Record<string, string> | null
    }
  }
  /** The colleague whom the portal offers after this one. */
  nextEvaluating?: { user: { id: Id }; assessment: { id: Id } } | null
  started?: boolean
  /** Instructions, as HTML. */
  startPageText?: string | null
}

/** All answers of a survey by question. */
export type AnswerForm = Record<string, SurveyAnswerForm>

/** Blanks are an answer: whoever typed them meant to go on. */
export function isQuestionAnswered({ value, answered, dont_know }: SurveyAnswerForm): boolean {
  return answered || dont_know || (value !== null && value !== '' && value !== -1)
}

/** What the portal holds; what was answered on this phone and may not have arrived comes first. */
export function answerFormOf({ form }: AssessmentSurvey, held: AnswerForm = {}): AnswerForm {
  return Object.fromEntries(
    form.questions.map(({ id, dont_know, answered, value }) => {
      const heldAnswer = held[id]
      return [
        id,
        heldAnswer && isQuestionAnswered(heldAnswer) ? heldAnswer : { dont_know, answered, value },
      ]
    }),
  )
}

/** The places of the open questions, in the order in which they are asked. */
export function unansweredIndexes(questions: readonly { id: Id }[], answers: AnswerForm): number[] {
  return questions.flatMap(({ id }, index) => {
    const answer = answers[id]
    return answer && isQuestionAnswered(answer) ? [] : index
  })
}

/** Where "next" leads; -1 when nothing is left to ask. */
export function nextIndex(open: readonly number[], active: number, count: number): number {
  if (open.length > 1) return active + 1 < count ? active + 1 : open[0]!
  return open[0] === undefined || open[0] === active ? -1 : open[0]
}

/** The answer after a change; whether it counts follows from what it holds. */
export function changedAnswer(
  answer: SurveyAnswerForm,
  change: Partial<SurveyAnswerForm>,
): SurveyAnswerForm {
  const { value, dont_know } = { ...answer, ...change }
  const hasValue = typeof value === 'string' ? value.trim() !== '' : value !== null && value !== -1
  return { value, dont_know, answered: hasValue || dont_know }
}
