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

/** How somebody stands with a test. */
interface TestStatus {
  status: 'none' | 'in_progress' | 'success' | 'fail' | 'review'
  /** How many were used. */
  attempts: number
  /** It may be started or gone on with now. */
  available: boolean
  /** Of the best attempt; null before any. */
  percent: number | null
  nextAttemptDate?: string
}

/** An earlier attempt, as the test lists it. Null: not marked yet. */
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
  /** The portal's own page, where supervised tests are taken. */
  url: string
  proctoring: boolean
  favorite: boolean
  links: MaterialLink[]
  /** The lesson that the test belongs to. */
  lesson: { title: string; url: string } | null
  /** Points for passing, and for passing without a mistake. */
  score: number
  scoreFull: number
  scoreRewarded: boolean
  scoreFullRewarded: boolean
  /** Right answers that it takes, in per cent. */
  threshold: number
  deadline: number | string | null
  expired: boolean
  /** Somebody is checking the answers. */
  review: boolean
  questionsCount: number
  /** Null: as often as one likes. */
  attemptsTotal: number | null
  /** How many mistakes are forgiven. */
  errorsCount: number
  secondsTotal: number
  /** When in the day it may be taken, as "09:00-18:00". */
  timeLimit: string
  status: TestStatus
  sessions: TestAttempt[]
  /** Read from one of its own calls; lists tell little. */
  isFullRecord: boolean
}

/** Every test that the app has seen. */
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
  /** Seconds from midnight. */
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

/** A question with its marks, once they are there. */
export interface TestQuestion extends AnsweredQuestion {
  id: Id
  /** Null: nobody has judged the answer. */
  correct?: boolean | null
  description?: string
  comment?: string
}

/** An attempt, running or over. */
export interface TestSession {
  id: Id
  status: 'in_progress' | 'success' | 'fail' | 'review'
  questions: TestQuestion[]
  questionsAnswered: number
  questionsTotal: number
  /** By the portal's clock when it answered. */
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
  /** Pictures to match the answers with. */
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

/** The plan or quest that a test was opened from, with the steps around it. */
export interface TestContext {
  type?: string | null
  id?: Id | null
  prev?: ContextNavigationItem | null
  next?: ContextNavigationItem | null
}
