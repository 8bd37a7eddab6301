import { defineStore } from 'pinia'
import { draftNow, dropDraft, keepDraft } from '@/core/drafts/drafts'
import { latest } from '@/core/latest'
import { recordIn } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'

export interface HappinessQuestion {
  id: Id
  /** "scale", "open", "single" or "choice". */
  type: string
  text: string
  answers?: { id: Id; text: string }[] | null
  /** A number, a text or a list of ids; null until it is answered. */
  value?: unknown
  answered?: boolean
}

export type HappinessType = 'internal' | 'external'

export interface Answers {
  /** Confirmed on the phone and not yet taken by the portal, by question. */
  given: Record<string, unknown>
  /** Not confirmed yet: whoever was interrupted goes on with it. */
  begun?: { question: Id; value: unknown }
}

export interface HappinessPoll extends Answers {
  type: HappinessType
  /** Until the portal says otherwise. */
  completed: boolean
  /** Its banner was closed on this phone. */
  closed: boolean
  anonymously: boolean
  questions: HappinessQuestion[]
}

/** Under which name the phone keeps the answers. */
export const draftOf = (type: HappinessType) => `happiness/${type}`

interface Session extends Partial<Pick<HappinessPoll, 'completed' | 'anonymously' | 'questions'>> {}

const newPoll = (type: HappinessType): HappinessPoll => ({
  type,
  completed: true,
  closed: false,
  anonymously: false,
  questions: [],
  given: {},
})

/** The questions with what was answered here and what the portal knows. */
export function answeredQuestions({ questions, given }: HappinessPoll): HappinessQuestion[] {
  return questions.map((question) =>
    String(question.id) in given
      ? { ...question, value: given[String(question.id)], answered: true }
      : question,
  )
}

const loads = { internal: latest(), external: latest() }
const address = (type: HappinessType) => portalPath`/api/v1/index/happiness/poll/${type}`

async function fetchSession(type: HappinessType): Promise<Session> {
  return (await portalHttpClient.get<{ session: Session }>(address(type))).data.session
}

export const useIndexHappinessStore = defineStore('indexHappiness', {
  persist: ['lastOpen'],
  state: () => ({
    /** The portal has told of none since the start. */
    firstBoot: true,
    /** To which home has invited last: a start draws it at once, in its place. */
    lastOpen: undefined as Pick<HappinessPoll, 'type' | 'anonymously'> | undefined,
    /** What inspires people comes before what could be better. */
    polls: [newPoll('internal'), newPoll('external')],
  }),
  getters: {
    firstOpen: (state) => state.polls.find(({ completed, closed }) => !completed && !closed),
    /** To which home invites; before the portal has told, to the same as last time. */
    invitation(state): HappinessPoll | undefined {
      if (!state.firstBoot) return this.firstOpen
      return state.lastOpen && { ...newPoll(state.lastOpen.type), ...state.lastOpen }
    },
    poll: (state) => (type: HappinessType) => state.polls.find((poll) => poll.type === type)!,
  },
  actions: {
    /** One that fails leaves the other, and keeps what is known. */
    async getPolls() {
      const loads = this.polls.map(({ type }) => this.getIndexHappinessByType(type))
      const answers = await Promise.allSettled(loads)
      if (answers.every(({ status }) => status === 'rejected')) return
      this.firstBoot = false
      this.remember()
    },

    remember() {
      const { firstOpen: open } = this
      this.lastOpen = open && { type: open.type, anonymously: open.anonymously }
    },

    /** On this phone, until its next start. */
    close(type: HappinessType) {
      this.poll(type).closed = true
      this.remember()
    },

    async getIndexHappinessByType(type: HappinessType) {
      const isNewest = loads[type].start()
      const session = await fetchSession(type)
      if (isNewest()) this.put(type, session)
    },

    /** Also after a restart, when only the draft holds the answers. */
    async sendIndexHappiness(type: HappinessType) {
      const poll = this.poll(type)
      const isEmpty = () => Object.keys(poll.given).length === 0
      if (isEmpty() && !poll.begun) Object.assign(poll, draftNow(draftOf(type)))
      if (isEmpty()) return
      if (poll.questions.length === 0) await this.getIndexHappinessByType(type)
      const sent = { ...poll.given }
      const values = answeredQuestions(poll)
        .filter(({ value }) => value !== null && value !== undefined)
        .map(({ id, value }) => [id, value])
      const { data } = await portalHttpClient.post<{ session: Session }>(
        address(type),
        Object.fromEntries(values),
      )
      // The poll as it was before may still be on its way.
      loads[type].drop()
      const session = recordIn(data.session) ?? (await fetchSession(type).catch(() => undefined))
      if (session) this.put(type, session)
      // What was answered in the meantime is still to be sent.
      poll.given = Object.fromEntries(
        Object.entries(poll.given).filter(([id, value]) => sent[id] !== value),
      )
      // The window may have been closed before.
      if (isEmpty() && !poll.begun) dropDraft(draftOf(type))
      else keepDraft(draftOf(type), { given: poll.given, begun: poll.begun })
    },

    /** The portal has refused the whole: its last answer is open again, to be changed or sent once more. */
    reopenLast(type: HappinessType) {
      const poll = this.poll(type)
      const questions = answeredQuestions(poll)
      const last = questions.filter(({ id }) => String(id) in poll.given).at(-1)
      if (!last || questions.some(({ answered }) => !answered)) return
      poll.begun = { question: last.id, value: last.value }
      delete poll.given[String(last.id)]
    },

    put(type: HappinessType, { completed, anonymously, questions }: Session) {
      const poll = this.poll(type)
      Object.assign(poll, {
        completed: completed ?? poll.completed,
        anonymously: anonymously ?? poll.anonymously,
        questions: questions ?? poll.questions,
      })
      // Before the first answers the other poll isn't known yet.
      if (!this.firstBoot) this.remember()
    },
  },
})
