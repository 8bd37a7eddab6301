import type { MaterialReviewQuiz } from '@/core/modules/shared-components'
import { toArray } from '@/core/portal/answer'
import { entityTable, type Id } from '@/core/store/entities'
import { formatTimeRange } from '@/core/texts'
import { emptyArticle, type Article } from '@/patterns/articles/article'

/** The question after a lesson. */
export interface VerificationQuestion {
  status: 'none' | 'success' | 'fail'
  text: string
  /** Several answers may be right. */
  multiple: boolean
  answers: { id: Id; text: string }[]
  score?: number
  /** Set after a wrong answer if the user has to wait before the next attempt. */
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
  /** Seconds since midnight. */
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
  /** Null if the lesson has no question. */
  isVerificationQuestionPassed: boolean | null
  test: Partial<LinkedTest>
  /** The hours in which the linked test can be taken: "09:00-18:00". */
  timeLimit: string
  deadline: number | null
  expired: boolean
  mandatoryMaterialReview: boolean
  mandatorySurvey: boolean
  feedbackReward: number
  hasUserReceivedFeedbackReward: boolean
  /** HTML; only in previews. */
  source?: string
  /** Loaded by its own request or from the phone: lists contain neither the text nor the course. */
  isFullRecord: boolean
}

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

/** Stores lessons of an answer, in which empty records are null or an empty list. */
export function putLessons(records: readonly Partial<LessonRecord>[]): void {
  lessons.put(
    records.map(({ test, verificationQuestion, ...record }) => ({
      ...record,
      ...(test !== undefined && {
        test: test ?? {},
        timeLimit: formatTimeRange(test?.timeAvailableFrom, test?.timeAvailableTo),
      }),
      ...(verificationQuestion !== undefined && {
        // Once it is answered right, the portal may leave out the answers.
        verificationQuestion:
          verificationQuestion?.answers || verificationQuestion?.status === 'success'
            ? { ...verificationQuestion, answers: toArray(verificationQuestion.answers) }
            : {},
      }),
    })),
  )
}

export function isPassed({ status }: Pick<LessonRecord, 'status'>): boolean {
  return status.status === 'completed' || status.status === 'success'
}

/** The lesson can be reviewed after its course and its question are completed. */
export function isReviewOpen({ scorm, isVerificationQuestionPassed }: LessonRecord): boolean {
  return (!scorm || scorm.status === 'completed') && isVerificationQuestionPassed !== false
}

/** The conditions for completing a lesson: true if it is met, null if the lesson doesn't have it. */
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
