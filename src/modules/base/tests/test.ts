import { coerceTo, toArray } from '@/core/portal/answer'
import { entityTable, type Id } from '@/core/store/entities'
import { formatTimeRange } from '@/core/texts'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'
import type { ContextNavigationItem } from '@/patterns/materials/QvPlanNavigationWrapper.vue'
import {
  answerableType,
  type AnsweredQuestion,
  type AnswerOption,
} from '@/patterns/questions/question'
import type { CardItem } from '@/ui/cards/card'

/** The user's progress in a test. */
interface TestStatus {
  status: 'none' | 'in_progress' | 'success' | 'fail' | 'review'
  /** The number of used attempts. */
  attempts: number
  /** The user can start or continue it now. */
  available: boolean
  /** The best result; null before the first attempt. */
  percent: number | null
  nextAttemptDate?: string
}

/** An earlier attempt. The numbers are null until the answers are reviewed. */
export interface TestAttempt {
  id: Id
  finish: string
  status: 'success' | 'fail' | 'review'
  questionsCorrect: number | null
  questionsError: number | null
}

export interface TestRecord extends CardItem {
  id: Id
  title: string
  text: string
  /** The portal's page, on which tests with proctoring are taken. */
  url: string
  proctoring: boolean
  favorite: boolean
  links: MaterialLink[]
  /** The lesson to which the test belongs. */
  lesson: { title: string; url: string } | null
  /** Points for passing. */
  score: number
  /** Additional points for passing without mistakes. */
  scoreFull: number
  scoreRewarded: boolean
  scoreFullRewarded: boolean
  /** The percentage of right answers required. */
  threshold: number
  deadline: number | string | null
  expired: boolean
  /** The answers are being reviewed. */
  review: boolean
  questionsCount: number
  /** Null: unlimited. */
  attemptsTotal: number | null
  /** The number of mistakes allowed. */
  errorsCount: number
  secondsTotal: number
  /** The hours in which it can be taken: "09:00-18:00". */
  timeLimit: string
  status: TestStatus
  sessions: TestAttempt[]
  /** Loaded by its own request: lists contain only some fields. */
  isFullRecord: boolean
}

export const tests = entityTable<TestRecord>('tests', () => ({
  title: '',
  text: '',
  url: '',
  proctoring: false,
  favorite: false,
  links: [],
  lesson: null,
  score: 0,
  scoreFull: 0,
  scoreRewarded: false,
  scoreFullRewarded: false,
  threshold: 0,
  deadline: null,
  expired: false,
  review: false,
  questionsCount: 0,
  attemptsTotal: null,
  errorsCount: 0,
  secondsTotal: 0,
  timeLimit: '',
  status: { status: 'none', attempts: 0, available: false, percent: null },
  sessions: [],
  isFullRecord: false,
}))

/** A test as the portal sends it. */
export type SentTest = Partial<TestRecord> & {
  id: Id
  /** Seconds since midnight. */
  timeAvailableFrom?: number
  timeAvailableTo?: number
}

export function putTests(records: readonly SentTest[]): void {
  tests.put(
    records.map(({ timeAvailableFrom, timeAvailableTo, ...test }) => ({
      ...test,
      timeLimit: formatTimeRange(timeAvailableFrom, timeAvailableTo),
    })),
  )
}

export function attemptsLeft({ attemptsTotal, status }: TestRecord): number {
  if (attemptsTotal === null) return Infinity
  return Math.max(0, (attemptsTotal || 0) - status.attempts)
}

/** A question and, after the attempt, its result. */
export interface TestQuestion extends AnsweredQuestion {
  id: Id
  /** Null until the answer is reviewed. */
  correct?: boolean | null
  description?: string
  comment?: string
}

/** A running or finished attempt. */
export interface TestSession {
  id: Id
  status: 'in_progress' | 'success' | 'fail' | 'review'
  questions: TestQuestion[]
  questionsAnswered: number
  questionsTotal: number
  /** At the time of the portal's answer. */
  secondsLeft?: number | null
  secondsTotal: number
  percent?: number | null
  scoreTotal?: number
  questionsCorrect?: number | null
  questionsError?: number | null
  testId: Id
  title: string
}

type SentQuestion = TestQuestion & {
  /** The pictures with which the answers are matched. */
  gallery?: { id: Id; image: AnswerOption['image']; preview?: string }[] | null
}
export type SentSession = Omit<TestSession, 'testId' | 'title' | 'questions'> & {
  questions: SentQuestion[]
  test: SentTest
}

export function readSession({ test, questions, ...session }: SentSession): TestSession {
  return {
    ...coerceTo({ questionsAnswered: 0 }, session),
    testId: test.id,
    title: test.title ?? '',
    questions: toArray(questions, { answers: [] }).map(({ gallery, ...question }) => ({
      ...question,
      type: answerableType(question),
      comparisonList:
        gallery?.map(({ image, preview, ...item }) => ({
          ...item,
          image: typeof image === 'string' && preview ? { image, preview } : image,
        })) ?? null,
    })),
  }
}

/** The plan or quest of the test, with the previous and next material. */
export interface TestContext {
  type?: string | null
  id?: Id | null
  prev?: ContextNavigationItem | null
  next?: ContextNavigationItem | null
}
