import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'

interface PollAnswer {
  id: Id
  text: string
  /** Of all votes. */
  percent: number
}

export interface Poll {
  id: Id
  image?: string | null
  text: string
  multiple: boolean
  answers: PollAnswer[]
  status: {
    /** "complete": the results are shown. */
    status: 'none' | 'complete'
    /** The person's own, in the order in which they were ticked. */
    answers: Id[] | null
  }
}

export const isOpen = ({ status }: Poll) => status.status === 'none'

export const usePollStore = defineStore('poll', {
  state: () => ({
    polls: [] as Poll[],
    /** Before home has told of them, nobody can say that there are none. */
    isKnown: false,
    /** The portal has none for this person. */
    isDisabled: false,
    activePollIndex: 0,
    /** The first open one, looked for after each step; −1 when there is none. */
    nextUnansweredPollIndex: -1,
    /** Whose answers are on their way. */
    uploading: [] as Id[],
    /** When the portal last took an answer. */
    answeredAt: 0,
  }),
  actions: {
    /** What the home page's answer tells of polls. */
    setHome(homeData: unknown, requestedAt: number) {
      // It may not know yet what has been answered since.
      if (requestedAt < this.answeredAt) return
      const answer = (homeData ?? {}) as { polls?: Poll[] }
      this.isDisabled = !homeData
      this.isKnown = true
      if (!answer.polls) return
      const shown = this.polls[this.activePollIndex]?.id
      this.polls = toArray(answer.polls, { answers: [], status: { status: 'none', answers: null } })
      // Whoever is answering one stays with it, though others may have come or gone before it.
      this.activePollIndex = Math.max(
        0,
        this.polls.findIndex(({ id }) => id === shown),
      )
      if (this.nextUnansweredPollIndex >= 0) this.findNext()
    },

    open(index: number) {
      this.activePollIndex = index
      this.findNext()
    },
    findNext() {
      this.nextUnansweredPollIndex = this.polls.findIndex(isOpen)
    },

    async sendActivePollAnswers({ id, answers }: { id: Id; answers: Id[] }) {
      const form = new FormData()
      for (const answer of answers) form.append('answers[]', String(answer))
      async function findAnswered() {
        const { data } = await portalHttpClient.get<{ poll?: { polls?: Poll[] } }>(
          '/api/v1/dashboard_new',
          { params: { pageSizeType: 'mobile' } },
        )
        const found = toArray(data.poll?.polls).find((one) => sameId(one.id, id) && !isOpen(one))
        return found && { data: found }
      }
      const { data } = await portalHttpClient.post<{ data: Partial<Poll> }>(
        portalPath`/api/v1/poll/${id}`,
        form,
        { ifUnanswered: checkSaved(findAnswered, { record: 'data', isStep: true }) },
      )
      const poll = this.polls.find((one) => one.id === id)
      if (poll) Object.assign(poll, data.data)
      this.answeredAt = performance.now()
      this.findNext()
    },
  },
})
