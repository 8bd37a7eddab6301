import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { restartSnapshot } from '@/core/offline/restart-snapshot'
import { coerceTo, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import type { AnswerValue } from '@/patterns/questions/question'
import type { TestAddress } from './address'
import { useTestsStore } from './store'
import {
  putTests,
  readSession,
  tests,
  type SentSession,
  type TestContext,
  type TestRecord,
  type TestSession,
} from './test'

/** By question id. Each request contains the earlier answers, too. */
export type TestAnswers = Record<string, AnswerValue | undefined>

/** A running attempt. */
export interface Attempt {
  session: TestSession
  address: TestAddress
  /** Unix time in milliseconds; undefined without a time limit. */
  endsAt?: number
  /** The same by `performance.now()`, which ignores changes of the phone's clock but may pause in sleep. */
  monotonicEnd?: number
  /** The time ran out before, but by the portal's clock some was left. */
  wasTimeUp?: boolean
  /** The last answer is being sent. */
  isEnding?: boolean
  /** The request that is sending an answer. */
  pendingAnswer?: Promise<TestSession>
}

/** The countdown runs slightly fast, so that the last answer arrives in time. */
export const countdownSecond = 990

const endIn = (ms: number) =>
  ms > 0
    ? { endsAt: Date.now() + ms, monotonicEnd: performance.now() + ms }
    : { endsAt: undefined, monotonicEnd: undefined }

interface Answer {
  session: SentSession
  context?: TestContext
}

interface ResultAddress extends TestAddress {
  resultId: Id
}
/** Loads an attempt, also a running one. Unlike `/pass`, this request never starts a new attempt. */
const fetchAttempt = async ({ resultId, id, ...params }: ResultAddress) =>
  (
    await portalHttpClient.get<Answer>(portalPath`/api/v1/test/${id}/result/${resultId}`, {
      params,
    })
  ).data

export const activeQuestion = ({ questions, questionsAnswered }: TestSession) =>
  questions[questionsAnswered]

type Running = Record<string, Attempt>

/** After a restart the app still warns that the time is running. */
const readSnapshot: () => { running?: Running; records?: TestRecord[] } = restartSnapshot(
  'attempts',
  () => {
    const running = Object.entries(useAttemptsStore().running).flatMap(([id, attempt]) => {
      const { session, address, endsAt, isEnding } = attempt
      return isEnding || !endsAt ? [] : [[id, { session, address, endsAt }] as const]
    })
    return {
      running: Object.fromEntries(running),
      // For showing the question offline.
      records: running.flatMap(([id]) => tests.get(id) ?? []),
    }
  },
)
const stillRunning = (running: Running) =>
  Object.fromEntries(Object.entries(running).filter(([, { endsAt = 0 }]) => endsAt > Date.now()))

export const useAttemptsStore = defineStore('attempts', {
  state() {
    const { running = {}, records = [] } = readSnapshot()
    tests.put(records.filter(({ id }) => !tests.get(id)))
    return {
      /** By test id. */
      running: stillRunning(running) as Running,
      result: null as TestSession | null,
    }
  },
  // A change of language doesn't interrupt a test.
  scope: 'session',
  actions: {
    /** Starts an attempt, though it is a GET, or continues the running one. */
    async getPassingTestById(address: TestAddress) {
      const { id, ...params } = address
      // Wait for an answer that is still being sent. Otherwise its question would show again, or, after
      // the last question, the portal would start another attempt.
      const known = Object.values(this.running).find(
        ({ address, session }) => address.id === id || sameId(session.testId, id),
      )
      const answered = await known?.pendingAnswer?.catch(() => undefined)
      if (answered && answered.status !== 'in_progress') return answered
      const path = portalPath`/api/v1/test/${id}/pass`
      const find = async () => {
        const { id: testId } = await useTestsStore().getFullTestById(address)
        const isRunning = tests.get(testId)?.status.status === 'in_progress'
        return isRunning ? (await portalHttpClient.get<Answer>(path, { params })).data : undefined
      }
      const { data } = await portalHttpClient.get<Answer>(path, {
        params,
        ifUnanswered: checkSaved(find, { record: 'session' }),
      })
      const session = this.put(data, id)
      if (session.status === 'in_progress') {
        this.running[String(session.testId)] = {
          session,
          address,
          ...endIn((session.secondsLeft ?? 0) * countdownSecond),
        }
      }
      return session
    },

    /** Answers the active question. Without a value it counts as unanswered. */
    async sendAnswer({ testId, answers }: { testId: Id; answers: TestAnswers }) {
      const attempt = this.running[String(testId)]
      if (!attempt) throw new Error('No attempt at this test is running')
      attempt.pendingAnswer = this.postAnswers(attempt, answers)
      try {
        return await attempt.pendingAnswer
      } finally {
        attempt.pendingAnswer = undefined
      }
    },

    async postAnswers(attempt: Attempt, givenAnswers: TestAnswers) {
      const { id: resultId, testId, questionsAnswered, questionsTotal } = attempt.session
      const question = activeQuestion(attempt.session)
      const answers = question
        ? { ...givenAnswers, [question.id]: givenAnswers[question.id] ?? [] }
        : givenAnswers
      attempt.wasTimeUp ||= attempt.endsAt !== undefined && attempt.endsAt <= Date.now()
      attempt.isEnding = questionsAnswered + 1 >= questionsTotal
      const { id, ...params } = attempt.address
      try {
        async function find() {
          const data = await fetchAttempt({ ...attempt.address, resultId })
          const { status, questionsAnswered: answered } = data.session
          return status !== 'in_progress' || answered > questionsAnswered ? data : undefined
        }
        const path = portalPath`/api/v1/test/${id}/pass`
        const { data } = await portalHttpClient.post<Answer>(path, answers, {
          params,
          // `isStep`: the question may also have been answered in another window.
          ifUnanswered: checkSaved(find, { isStep: true }),
        })
        const session = this.put(data, testId)
        if (session.status !== 'in_progress') return session
        const secondsLeft = session.secondsLeft ?? 0
        // The countdown once ended before the portal's time. From then on it ends a second after it.
        const left =
          attempt.wasTimeUp && secondsLeft
            ? (secondsLeft + 1) * 1000
            : secondsLeft * countdownSecond
        Object.assign(attempt, { session, ...endIn(left) })
        return session
      } finally {
        attempt.isEnding = false
      }
    },

    /** Asks the portal if the phone's clock seems to have been changed during the attempt. */
    async isTimeOver(attempt: Attempt): Promise<boolean> {
      if ((attempt.monotonicEnd ?? 0) - performance.now() < 2000) return true
      const { session } = await fetchAttempt({ ...attempt.address, resultId: attempt.session.id })
      if (session.status !== 'in_progress' || !session.secondsLeft) return true
      Object.assign(attempt, endIn(session.secondsLeft * countdownSecond))
      return false
    },

    async getResult(address: ResultAddress) {
      const { session, context } = await fetchAttempt(address)
      return { session: this.put({ session }, address.id), context }
    },

    /** Stores an answer of the portal. A finished attempt becomes the result. */
    put({ session: sent }: Answer, testId: Id): TestSession {
      const test = withId(coerceTo({}, sent.test), testId)
      const session = readSession({ ...sent, test })
      putTests([{ ...test, isFullRecord: true }])
      if (session.status !== 'in_progress') {
        this.result = session
        const running = this.running[String(session.testId)]
        if (sameId(running?.session.id, session.id)) {
          delete this.running[String(session.testId)]
        }
      }
      return session
    },
  },
})
