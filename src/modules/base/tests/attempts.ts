import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { restartSnapshot } from '@/core/offline/restart-snapshot'
import { coerceTo, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import type { AnswerValue } from '@/patterns/questions/question'
import type { TestAddress } from './address'
import {
  putTests,
  readSession,
  tests,
  type SentSession,
  type TestContext,
  type TestRecord,
  type TestSession,
} from './test'

/** By question, the open one included. Every answer brings the earlier ones along. */
export type TestAnswers = Record<string, AnswerValue | undefined>

/** An attempt that runs. */
export interface Attempt {
  session: TestSession
  /** Where it goes on. */
  address: TestAddress
  /** When its time is over, in milliseconds; absent: there is no limit. */
  endsAt?: number
  /** The same by a clock that nobody sets; it may rest while the phone sleeps. */
  steadyEnd?: number
  /** The time was over once, and the portal still went on. */
  isLate?: boolean
  /** Its last answer is on its way. */
  isEnding?: boolean
  /** What the portal will say to the answer that is on its way. */
  answering?: Promise<TestSession>
}

/** A little faster than the portal's clock, so that the last answer is there in time. */
export const second = 990

const endIn = (ms: number) =>
  ms > 0
    ? { endsAt: Date.now() + ms, steadyEnd: performance.now() + ms }
    : { endsAt: undefined, steadyEnd: undefined }

interface Answer {
  session: SentSession
  context?: TestContext
}

interface ResultAddress extends TestAddress {
  resultId: Id
}
/** An attempt by its own id, also one that runs: the passing call might begin the next one. */
const fetchAttempt = async ({ resultId, id, ...params }: ResultAddress) =>
  (
    await portalHttpClient.get<Answer>(portalPath`/api/v1/test/${id}/result/${resultId}`, {
      params,
    })
  ).data

export const activeQuestion = ({ questions, questionsAnswered }: TestSession) =>
  questions[questionsAnswered]

type Running = Record<string, Attempt>

/** Whoever's phone has ended the app hears at the next start, too, that the clock runs. */
const last: () => { running?: Running; records?: TestRecord[] } = restartSnapshot(
  'attempts',
  () => {
    const running = Object.entries(useAttemptsStore().running).flatMap(([id, attempt]) => {
      const { session, address, endsAt, isEnding } = attempt
      return isEnding || !endsAt ? [] : [[id, { session, address, endsAt }] as const]
    })
    return {
      running: Object.fromEntries(running),
      // Without a network the question shows by what is known of its test.
      records: running.flatMap(([id]) => tests.get(id) ?? []),
    }
  },
)
const stillRunning = (running: Running) =>
  Object.fromEntries(Object.entries(running).filter(([, { endsAt = 0 }]) => endsAt > Date.now()))

export const useAttemptsStore = defineStore('attempts', {
  state() {
    const { running = {}, records = [] } = last()
    tests.put(records.filter(({ id }) => !tests.get(id)))
    return {
      /** By the test's own id. */
      running: stillRunning(running) as Running,
      result: null as TestSession | null,
    }
  },
  // Whoever changes the language in the middle of a test goes on with it.
  scope: 'session',
  actions: {
    /** Starts an attempt or goes on with the one that runs; never ask for it ahead or twice. */
    async getPassingTestById({ id, ...params }: TestAddress) {
      // Whoever left a slow answer and comes back would meet its question again; after the last one
      // the portal would start another attempt.
      const left = Object.values(this.running).find(
        ({ address, session }) => address.id === id || sameId(session.testId, id),
      )
      const answered = await left?.answering?.catch(() => undefined)
      if (answered && answered.status !== 'in_progress') return answered
      const { data } = await portalHttpClient.get<Answer>(portalPath`/api/v1/test/${id}/pass`, {
        params,
      })
      const session = this.put(data, id)
      if (session.status === 'in_progress') {
        this.running[String(session.testId)] = {
          session,
          address: { id, ...params },
          ...endIn((session.secondsLeft ?? 0) * second),
        }
      }
      return session
    },

    /** Sends the answer to the open question as it stands. */
    async sendAnswer({ testId, answers }: { testId: Id; answers: TestAnswers }) {
      const attempt = this.running[String(testId)]
      if (!attempt) throw new Error('No attempt at this test is running')
      attempt.answering = this.postAnswers(attempt, answers)
      try {
        return await attempt.answering
      } finally {
        attempt.answering = undefined
      }
    },

    async postAnswers(attempt: Attempt, given: TestAnswers) {
      const { id: resultId, testId, questionsAnswered, questionsTotal } = attempt.session
      const question = activeQuestion(attempt.session)
      const answers = question ? { ...given, [question.id]: given[question.id] ?? [] } : given
      attempt.isLate ||= attempt.endsAt !== undefined && attempt.endsAt <= Date.now()
      attempt.isEnding = questionsAnswered + 1 >= questionsTotal
      const { id, ...params } = attempt.address
      try {
        async function find() {
          const data = await fetchAttempt({ ...attempt.address, resultId })
          const { status, questionsAnswered: now } = data.session
          return status !== 'in_progress' || now > questionsAnswered ? data : undefined
        }
        const path = portalPath`/api/v1/test/${id}/pass`
        const { data } = await portalHttpClient.post<Answer>(path, answers, {
          params,
          // It may have been answered in another window, too.
          ifUnanswered: checkSaved(find, { isStep: true }),
        })
        const session = this.put(data, testId)
        if (session.status !== 'in_progress') return session
        const secondsLeft = session.secondsLeft ?? 0
        // The second end has to come after the portal's.
        const left = attempt.isLate && secondsLeft ? (secondsLeft + 1) * 1000 : secondsLeft * second
        Object.assign(attempt, { session, ...endIn(left) })
        return session
      } finally {
        attempt.isEnding = false
      }
    },

    /** By the phone's clock it is; where that was set meanwhile, the portal may still have time. */
    async isTimeOver(attempt: Attempt): Promise<boolean> {
      if ((attempt.steadyEnd ?? 0) - performance.now() < 2000) return true
      const { session } = await fetchAttempt({ ...attempt.address, resultId: attempt.session.id })
      if (session.status !== 'in_progress' || !session.secondsLeft) return true
      Object.assign(attempt, endIn(session.secondsLeft * second))
      return false
    },

    async getResult(address: ResultAddress) {
      const { session, context } = await fetchAttempt(address)
      return { session: this.put({ session }, address.id), context }
    },

    /** Takes what the portal tells of an attempt; one that is over becomes the result. */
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
