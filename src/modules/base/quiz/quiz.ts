import { toArray } from '@/core/portal/answer'
import { entityTable, sameId, type Id } from '@/core/store/entities'
import { answerableType, type AnswerOption, type Question } from '@/patterns/questions/question'

/** A question of a completed survey with the user's answers. */
export interface AnsweredQuizQuestion {
  text: string
  isPictures: boolean
  answers: AnswerOption[]
}

export interface QuizRecord {
  id: Id
  title: string
  summary: string
  preview_image?: string
  /** Plain text with line breaks. */
  description: string
  isNew: boolean
  anonymous: boolean
  isStarted: boolean
  isCompleted: boolean
  questionsTotal: number
  questionsCompleted: number
  /** Points for completing it. */
  reward: number
  /** Minutes. */
  readingTime: number
  /** The id of its category. */
  tab?: string
  answered: AnsweredQuizQuestion[]
  /** Loaded by its own request: lists contain no description. */
  isFullRecord: boolean
}

export const quizzes = entityTable<QuizRecord>('quizzes', () => ({
  title: '',
  summary: '',
  description: '',
  isNew: false,
  anonymous: false,
  isStarted: false,
  isCompleted: false,
  questionsTotal: 0,
  questionsCompleted: 0,
  reward: 0,
  readingTime: 0,
  answered: [],
  isFullRecord: false,
}))

interface SentQuestionProgress {
  text?: string
  /** Null once the question has been deleted. */
  originalQuestion: { answerOptions?: SentOptions; answerType?: string } | null
  answers?: { value: Id | null }[] | null
}

/** A survey as the portal sends it. */
export interface SentQuiz {
  id: Id
  title?: string
  previewText?: string
  previewImage?: string
  welcomeText?: string
  isNew?: boolean
  anonymous?: boolean
  isStarted?: boolean
  isCompleted?: boolean
  questionsTotal?: number
  questionsCompleted?: number
  karma?: number
  estimate?: number
  category?: { name: string }
  quizProgress?: { questionProgresses?: SentQuestionProgress[] } | null
}

/** A list, or a record by id. */
type SentOptions = AnswerOption[] | Record<string, AnswerOption>

function readAnswers({ text = '', originalQuestion, answers }: SentQuestionProgress) {
  const options = Object.values(originalQuestion?.answerOptions ?? {})
  // A skipped question may have an empty answer.
  const given = toArray(answers).filter(({ value }) => value !== null && value !== '')
  return {
    text,
    isPictures: originalQuestion?.answerType === 'image',
    // An answer that isn't among the options was typed.
    answers: given.map(
      ({ value }) =>
        options.find(({ id }) => sameId(id, value)) ?? {
          id: 'answer-text',
          text: String(value),
        },
    ),
  }
}

export function putQuizzes(sent: readonly SentQuiz[], isFullRecord = false): void {
  quizzes.put(
    sent.map((quiz) => ({
      id: quiz.id,
      title: quiz.title,
      summary: quiz.previewText,
      preview_image: quiz.previewImage,
      description: quiz.welcomeText,
      isNew: quiz.isNew,
      anonymous: quiz.anonymous,
      isStarted: quiz.isStarted,
      isCompleted: quiz.isCompleted,
      questionsTotal: quiz.questionsTotal,
      questionsCompleted: quiz.questionsCompleted,
      reward: quiz.karma,
      readingTime: quiz.estimate,
      tab: quiz.category?.name,
      answered: quiz.isCompleted
        ? quiz.quizProgress?.questionProgresses?.map(readAnswers)
        : undefined,
      ...(isFullRecord && { isFullRecord }),
    })),
  )
}

export interface QuizQuestion extends Question {
  id: Id
  /** The portal's type, on which the address of the answer depends. */
  kind: string
  required: boolean
  withComment: boolean
}

/** The user's progress in a survey. Each step's answer contains it. */
export interface QuizPassing {
  question?: QuizQuestion
  /** Counted from 1. */
  questionNumber: number
  questionsTotal: number
  isCompleted: boolean
  /** Only after an answer. */
  result?: unknown
}

export interface SentPassing extends Omit<QuizPassing, 'question'> {
  question?: {
    id: Id
    type: string
    answerType?: string
    text?: string
    answerOptions?: SentOptions | null
    isMultiple?: boolean
    required?: boolean
    withComment?: boolean
  } | null
}

/** The types that surveys use. */
const types = ['standard', 'button', 'image', 'evaluation', 'open']

export function readPassing({ question, ...passing }: SentPassing): QuizPassing {
  if (!question) return passing
  const { id, type: kind, text, isMultiple, required, withComment } = question
  const type = kind === 'standard' ? (question.answerType ?? kind) : kind
  // The portal may mark options as active, but none is preselected.
  const answers = Object.values(question.answerOptions ?? {}).map((option) => ({
    ...option,
    isActive: false,
  }))
  return {
    ...passing,
    question: {
      id,
      kind,
      type: answerableType({ type, answers }, types),
      text,
      multiple: Boolean(isMultiple),
      answers,
      required: Boolean(required),
      withComment: Boolean(withComment),
    },
  }
}
