import type { MaterialReviewQuiz } from '@/core/modules/shared-components'
import { toArray } from '@/core/portal/answer'
import { entityTable, type Id } from '@/core/store/entities'
import { formatTimeRange } from '@/core/texts'
import { emptyArticle, type Article } from '@/patterns/articles/article'

/** The question that shows whether a lesson was read. */
export interface VerificationQuestion {
  status: 'none' | 'success' | 'fail'
  text: string
  /** Several answers may be right. */
  multiple: boolean
  answers: { id: Id; text: string }[]
  score?: number
  /** After a wrong answer: the next attempt is still to come. */
  timer?: unknown
}

export interface ScormCourse {
  status: string
  title: string
  image?: string
  url: string
}

interface LinkedTest {
  id: Id
  /** Seconds from midnight. */
  timeAvailableFrom?: number
  timeAvailableTo?: number
}

export interface LessonRecord extends Article {
  status: { status?: string; score?: number }
  score: number
  summary: string
  quiz: MaterialReviewQuiz | null
  favorite: boolean
  scorm: ScormCourse | null
  verificationQuestion: Partial<VerificationQuestion>
  /** Null: the lesson has no question. */
  isVerificationQuestionPassed: boolean | null
  test: Partial<LinkedTest>
  /** When the linked test may be taken, as "09:00-18:00". */
  timeLimit: string
  deadline: number | null
  expired: boolean
  mandatoryMaterialReview: boolean
  mandatorySurvey: boolean
  feedbackReward: number
  hasUserReceivedFeedbackReward: boolean
  /** HTML; told in previews. */
  source?: string
  /** Read from the lesson's own call or from the phone; lists tell neither its text nor its course. */
  isFullRecord: boolean
}

/** Every lesson that the app has seen. */
export const lessons = entityTable<LessonRecord>('lessons', () => ({
  ...emptyArticle(),
  status: {},
  score: 0,
  summary: '',
  quiz: null,
  favorite: false,
  scorm: null,
  verificationQuestion: {},
  isVerificationQuestionPassed: null,
  test: {},
  timeLimit: '',
  deadline: null,
  expired: false,
  mandatoryMaterialReview: false,
  mandatorySurvey: false,
  feedbackReward: 0,
  hasUserReceivedFeedbackReward: false,
  isFullRecord: false,
}))

/** Puts lessons as the portal sends them; empty records come as null or as an empty list. */
export function putLessons(records: readonly Partial<LessonRecord>[]): void {
  lessons.put(
    records.map(({ test, verificationQuestion, ...record }) => ({
      ...record,
      ...(test !== undefined && {
        test: test ?? {},
        timeLimit: formatTimeRange(test?.timeAvailableFrom, test?.timeAvailableTo),
      }),
      ...(verificationQuestion !== undefined && {
        verificationQuestion: verificationQuestion?.answers
          ? { ...verificationQuestion, answers: toArray(verificationQuestion.answers) }
          : {},
      }),
    })),
  )
}

export function isPassed({ status }: Pick<LessonRecord, 'status'>): boolean {
  return status.status === 'completed' || status.status === 'success'
}

/** Whether the lesson can be reviewed yet: its course and its question come first. */
export function isReviewOpen({ scorm, isVerificationQuestionPassed }: LessonRecord): boolean {
  return (!scorm || scorm.status === 'completed') && isVerificationQuestionPassed !== false
}

/** What is left to do before a lesson counts; null where it asks for no such thing. */
export interface LessonCompletionConditions {
  scorm: boolean | null
  verificationQuestion: boolean | null
  survey: boolean | null
  materialReview: boolean | null
}

export function completionConditions(lesson: LessonRecord): LessonCompletionConditions {
  const { scorm, quiz, mandatorySurvey, mandatoryMaterialReview } = lesson
  return {
    scorm: scorm && scorm.status === 'completed',
    verificationQuestion: lesson.isVerificationQuestionPassed,
    survey:
      mandatorySurvey && quiz?.questionsTotal
        ? quiz.questionsCompleted === quiz.questionsTotal
        : null,
    materialReview:
      mandatoryMaterialReview && quiz ? Boolean(quiz.quizProgress?.materialReviewProgress) : null,
  }
}
