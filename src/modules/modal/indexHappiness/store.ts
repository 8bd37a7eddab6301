import { defineStore } from 'pinia'
import { draftNow, dropDraft, keepDraft } from '@/core/drafts/drafts'
import { latest } from '@/core/latest'
import { isRetryable } from '@/core/offline/offline-error'
import { assertRecord, recordIn } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'

export interface HappinessQuestion {
  id: Id
  /** "scale", "open", "single" or "choice". */
  type: string
  text: string
  answers?: { id: Id; text: string }[] | null
  /** A number, a text or a list of ids; null before the answer. */
  value?: unknown
  answered?: boolean
}

export type HappinessType = 'internal' | 'external'

export interface Answers {
  /** The unsent answers by question id. */
  unsent: Record<string, unknown>
  /** The answer to the current question, before the user taps "Next". */
  current?: { question: Id; value: unknown }
}

export interface HappinessPoll extends Answers {
  type: HappinessType
  /** True before the portal's first answer. */
  completed: boolean
  /** The user has closed the banner. */
  closed: boolean
  anonymously: boolean
  questions: HappinessQuestion[]
}

/** The name of the draft with the unsent answers. */
export const draftName = (type: HappinessType) => `happiness/${type}`

interface Session extends Partial<Pick<HappinessPoll, 'completed' | 'anonymously' | 'questions'>> {}

const newPoll = (type: HappinessType): HappinessPoll => ({
  type,
  completed: true,
  closed: false,
  anonymously: false,
  questions: [],
  unsent: {},
})

/** The questions with the portal's answers and the unsent ones. */
export function answeredQuestions({ questions, unsent }: HappinessPoll): HappinessQuestion[] {
  return questions.map((question) =>
    String(question.id) in unsent
      ? { ...question, value: unsent[String(question.id)], answered: true }
      : question,
  )
}

const loads = { internal: latest(), external: latest() }
const pollPath = (type: HappinessType) => portalPath`/api/v1/index/happiness/poll/${type}`

async function fetchSession(type: HappinessType): Promise<Session> {
  const { data } = await portalHttpClient.get<{ session: Session }>(pollPath(type))
  return assertRecord(data.session)
}

export const useIndexHappinessStore = defineStore('indexHappiness', {
  persist: ['lastOpen'],
  state: () => ({
    /** No poll has been loaded since the start. */
    firstBoot: true,
    /** The poll in the last banner, which shows at once after a restart. */
    lastOpen: undefined as Pick<HappinessPoll, 'type' | 'anonymously'> | undefined,
    /** In the order in which the user is invited to them. */
    polls: [newPoll('internal'), newPoll('external')],
  }),
  getters: {
    firstOpen: (state) => state.polls.find(({ completed, closed }) => !completed && !closed),
    /** The poll in the banner; before the portal's first answer the same as last time. */
    invitation(state): HappinessPoll | undefined {
      if (!state.firstBoot) return this.firstOpen
      return state.lastOpen && { ...newPoll(state.lastOpen.type), ...state.lastOpen }
    },
    poll: (state) => (type: HappinessType) => state.polls.find((poll) => poll.type === type)!,
  },
  actions: {
    /**
     * If only one poll could be loaded, the other keeps its data. A portal without a poll answers with an error or an
     * empty record.
     */
    async getPolls() {
      const loads = this.polls.map(({ type }) => this.getIndexHappinessByType(type))
      const answers = await Promise.allSettled(loads)
      const errors = answers.flatMap((answer) =>
        answer.status === 'rejected' ? [answer.reason] : [],
      )
      if (errors.length === answers.length && errors.some(isRetryable)) return
      this.firstBoot = false
      this.updateLastOpen()
    },

    updateLastOpen() {
      const { firstOpen: open } = this
      this.lastOpen = open && { type: open.type, anonymously: open.anonymously }
    },

    /** Closes the banner until the next start. */
    close(type: HappinessType) {
      this.poll(type).closed = true
      this.updateLastOpen()
    },

    async getIndexHappinessByType(type: HappinessType) {
      const isNewest = loads[type].start()
      const session = await fetchSession(type)
      if (isNewest()) this.put(type, session)
    },

    /** After a restart the answers are only in the draft. */
    async sendIndexHappiness(type: HappinessType) {
      const poll = this.poll(type)
      const isEmpty = () => Object.keys(poll.unsent).length === 0
      if (isEmpty() && !poll.current) Object.assign(poll, draftNow(draftName(type)))
      if (isEmpty()) return
      // Put even if home has asked for them since, or no answer would be sent.
      if (poll.questions.length === 0) this.put(type, await fetchSession(type))
      const sent = { ...poll.unsent }
      const values = answeredQuestions(poll)
        .filter(({ value }) => value !== null && value !== undefined)
        .map(({ id, value }) => [id, value])
      const { data } = await portalHttpClient.post<{ session: Session }>(
        pollPath(type),
        Object.fromEntries(values),
      )
      // An older answer without the new values may still arrive.
      loads[type].drop()
      const session = recordIn(data.session) ?? (await fetchSession(type).catch(() => undefined))
      if (session) this.put(type, session)
      // Keep the answers given during the request.
      poll.unsent = Object.fromEntries(
        Object.entries(poll.unsent).filter(([id, value]) => sent[id] !== value),
      )
      // Update the draft here, as the window may be closed.
      if (isEmpty() && !poll.current) dropDraft(draftName(type))
      else keepDraft(draftName(type), { unsent: poll.unsent, current: poll.current })
    },

    /** After the portal has refused the answers, the last question opens again, so that the user can retry. */
    reopenLast(type: HappinessType) {
      const poll = this.poll(type)
      const questions = answeredQuestions(poll)
      const last = questions.filter(({ id }) => String(id) in poll.unsent).at(-1)
      if (!last || questions.some(({ answered }) => !answered)) return
      poll.current = { question: last.id, value: last.value }
      delete poll.unsent[String(last.id)]
    },

    put(type: HappinessType, { completed, anonymously, questions }: Session) {
      const poll = this.poll(type)
      Object.assign(poll, {
        completed: completed ?? poll.completed,
        anonymously: anonymously ?? poll.anonymously,
        questions: questions ?? poll.questions,
      })
      // Before that the other poll may not be loaded yet.
      if (!this.firstBoot) this.updateLastOpen()
    },
  },
})
