import { entityTable, type Id } from '@/core/store/entities'
import { formatTimeRange } from '@/core/texts'
import { emptyArticle, type Article } from '@/patterns/articles/article'
import { isChangedSince } from '@/patterns/change-at-once'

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

export interface MaterialReviewQuiz {
  questionsTotal?: number
  questionsCompleted?: number
  quizProgress?: { materialReviewProgress?: unknown } | null
}

export interface LinkedTest {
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
}))

/** Names a change under way. */
export const changeOf = (id: Id | undefined, what: 'vote' | 'favorite') => `lesson/${id}/${what}`

/**
 * Puts lessons as the portal sends them; empty records come as null or as an empty list. What was
 * tapped after they were asked for stays.
 */
export function putLessons(records: readonly Partial<LessonRecord>[], asked = Infinity): void {
  lessons.put(
    records.map(({ test, verificationQuestion, ...record }) => ({
      ...record,
      ...(isChangedSince(changeOf(record.id, 'vote'), asked) && { votes: undefined }),
      ...(isChangedSince(changeOf(record.id, 'favorite'), asked) && { favorite: undefined }),
      ...(test !== undefined && {
        test: test ?? {},
        timeLimit: formatTimeRange(test?.timeAvailableFrom, test?.timeAvailableTo),
      }),
      ...(verificationQuestion !== undefined && {
        verificationQuestion: verificationQuestion ?? {},
      }),
    })),
  )
}

/** Lists tell neither the text of a lesson nor its course. */
export function isWhole(lesson?: LessonRecord): lesson is LessonRecord {
  return Boolean(lesson?.text || lesson?.scorm)
}

export function isPassed({ status }: Pick<LessonRecord, 'status'>): boolean {
  return status?.status === 'completed' || status?.status === 'success'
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
