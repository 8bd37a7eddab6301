import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { coerceTo, toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'

interface PollAnswer {
  id: Id
  text: string
  /** The share of all votes. */
  percent: number
}

export interface Poll {
  id: Id
  image?: string | null
  text: string
  multiple: boolean
  answers: PollAnswer[]
  status: {
    /** "complete": the user has answered, and the results show. */
    status: 'none' | 'complete'
    /** The user's answers in the order of choosing. */
    answers: Id[]
  }
}

const emptyPoll: Poll = {
  id: '',
  text: '',
  multiple: false,
  answers: [],
  status: { status: 'none', answers: [] },
}

/** Converts a poll of the portal. Missing fields stay as they are known. */
function readPoll(sent: Poll, known = emptyPoll): Poll {
  const poll = coerceTo(known, sent)
  return { ...poll, answers: toArray(poll.answers, { text: '', percent: 0 }) }
}

const readPolls = (sent?: Poll[]) => toArray(sent).map((poll) => readPoll(poll))

export const isUnanswered = ({ status }: Poll) => status.status === 'none'

export const usePollStore = defineStore('poll', {
  state: () => ({
    polls: [] as Poll[],
    /** The home page's data have been loaded. */
    isLoaded: false,
    /** The portal has no polls for the user. */
    isDisabled: false,
    activePollIndex: 0,
    /** The index of the first unanswered poll; -1 if there is none. Updated when the user moves on. */
    nextUnansweredPollIndex: -1,
    /** The ids of polls whose answers are being sent. */
    uploading: [] as Id[],
    /** The time of the last answer by `performance.now()`. */
    answeredAt: 0,
  }),
  actions: {
    /** Takes the polls from the home page's data, unless these were requested before the last answer. */
    setHome(homeData: unknown, requestedAt: number) {
      if (requestedAt < this.answeredAt) return
      const answer = (homeData ?? {}) as { polls?: Poll[] }
      this.isDisabled = !homeData
      this.isLoaded = true
      if (!homeData) return
      const activeId = this.polls[this.activePollIndex]?.id
      this.polls = readPolls(answer.polls)
      // The open poll may have moved.
      this.activePollIndex = Math.max(
        0,
        this.polls.findIndex(({ id }) => id === activeId),
      )
      if (this.nextUnansweredPollIndex >= 0) this.findNext()
    },

    open(index: number) {
      this.activePollIndex = index
      this.findNext()
    },
    findNext() {
      this.nextUnansweredPollIndex = this.polls.findIndex(isUnanswered)
    },

    async sendActivePollAnswers({ id, answers }: { id: Id; answers: Id[] }) {
      const form = new FormData()
      for (const answer of answers) form.append('answers[]', String(answer))
      async function findAnswered() {
        const { data } = await portalHttpClient.get<{ poll?: { polls?: Poll[] } }>(
          '/api/v1/dashboard_new',
          { params: { pageSizeType: 'mobile' } },
        )
        const found = readPolls(data.poll?.polls).find(
          (poll) => sameId(poll.id, id) && !isUnanswered(poll),
        )
        return found && { data: found }
      }
      const { data } = await portalHttpClient.post<{ data: Poll }>(
        portalPath`/api/v1/poll/${id}`,
        form,
        { ifUnanswered: checkSaved(findAnswered, { record: 'data', isStep: true }) },
      )
      const poll = this.polls.find((item) => item.id === id)
      if (poll) Object.assign(poll, readPoll(data.data, poll))
      this.answeredAt = performance.now()
      this.findNext()
    },
  },
})
