import type { UserAvatar } from '@/core/session/user'
import { entityTable, type Id } from '@/core/store/entities'
import { formatTimeRange } from '@/core/texts'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import type { ArticleAuthor } from '@/ui/articles/QvArticleAuthor.vue'
import type { FileItem } from '@/ui/files/file'
import type { SearchTag } from '@/ui/tags/tag'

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

export interface LessonRecord {
  id: Id | null
  status: { status?: string; score?: number }
  links: MaterialLink[]
  category: { title?: string }
  publicationDate: string
  score: number
  summary: string
  author: Partial<ArticleAuthor> & { avatar?: UserAvatar }
  quiz: MaterialReviewQuiz | null
  favorite: boolean
  /** HTML. */
  text: string
  title: string
  preview_image: string
  scorm: ScormCourse | null
  verificationQuestion: Partial<VerificationQuestion>
  /** Null: the lesson has no question. */
  isVerificationQuestionPassed: boolean | null
  wallpaper: string
  gallery: { image: string; preview?: string }[]
  files: FileItem[]
  test: Partial<LinkedTest>
  /** When the linked test may be taken, as "09:00-18:00". */
  timeLimit: string
  comments: CommentsSummary
  votes: { count: number; vote: number }
  deadline: number | null
  expired: boolean
  tags: SearchTag[]
  mandatoryMaterialReview: boolean
  mandatorySurvey: boolean
  feedbackReward: number
  hasUserReceivedFeedbackReward: boolean
  /** HTML; told in previews. */
  source?: string
}

/** Every lesson that the app has seen. */
export const lessons = entityTable<LessonRecord>('lessons', () => ({
  status: {},
  links: [],
  category: {},
  publicationDate: '',
  score: 0,
  summary: '',
  author: {},
  quiz: null,
  favorite: false,
  text: '',
  title: '',
  preview_image: '',
  scorm: null,
  verificationQuestion: {},
  isVerificationQuestionPassed: null,
  wallpaper: '',
  gallery: [],
  files: [],
  test: {},
  timeLimit: '',
  comments: { count: 0, url: '' },
  votes: { count: 0, vote: 0 },
  deadline: null,
  expired: false,
  tags: [],
  mandatoryMaterialReview: false,
  mandatorySurvey: false,
  feedbackReward: 0,
  hasUserReceivedFeedbackReward: false,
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
