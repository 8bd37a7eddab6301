import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { checkSaved } from '@/core/offline/if-unanswered'
import { hasSameWords } from '@/core/offline/same-words'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import { Refusal } from '@/core/portal/refusal'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'

export interface DayQuestion {
  text: string
  multiple: boolean
  answers: { id: Id; text: string; correct?: boolean }[]
  status: 'open' | 'right' | 'wrong'
  /** The points for a right answer. */
  score: number
  /** The question was replaced by a new one. */
  modified: boolean
  /** The time of the next question as Unix time in milliseconds. */
  nextAt: number
}

interface SentDayQuestion extends Omit<DayQuestion, 'status' | 'nextAt'> {
  status: 0 | 1 | 2
  /** Seconds until the next question. */
  timer: number
}

const loads = latest()

async function fetchQuestion() {
  const { data } = await portalHttpClient.get<{ data: SentDayQuestion | null }>(
    '/api/v1/dayquestion',
  )
  return data.data
}

export const useDayQuestionStore = defineStore('dayQuestion', {
  state: () => ({
    /** Null if the portal has no question; undefined before its first answer. */
    dayQuestion: undefined as DayQuestion | null | undefined,
    /** The time of the last answer by `performance.now()`. */
    answeredAt: 0,
  }),
  actions: {
    /** Takes the question from the home page's data, unless these were requested before the last answer. */
    setHome(homeData: unknown, requestedAt: number) {
      if (requestedAt >= this.answeredAt) this.setDayQuestion(homeData)
    },

    /** Without a question portals send null, an empty record or an empty list. */
    setDayQuestion(data: unknown) {
      const { status, timer, ...question } = (data ?? {}) as SentDayQuestion
      // For an answered question the portal may send only the status.
      this.dayQuestion =
        question.answers || status > 0
          ? {
              ...question,
              answers: toArray(question.answers),
              status: (['open', 'right', 'wrong'] as const)[status] ?? 'open',
              nextAt: Date.now() + (timer ?? 0) * 1000,
            }
          : null
    },

    async getDayQuestion() {
      const isNewest = loads.start()
      const question = await fetchQuestion()
      if (isNewest()) this.setDayQuestion(question)
    },

    async sendDayQuestionAnswers({ text, answers }: { text: string; answers: readonly Id[] }) {
      const form = new FormData()
      for (const answer of answers) form.append('answers[]', String(answer))
      /** The answer may have waited for the network. It must not count for the next day's question. */
      async function fetchSameQuestion() {
        const question = await fetchQuestion()
        // An answered question may come without its text.
        if (question && hasSameWords(question.text || text, text)) return question
        throw new Refusal(t('dayquestion.views.ModalDayQuestion.changed'))
      }
      await fetchSameQuestion()
      const { data } = await portalHttpClient.post<{ data: SentDayQuestion }>(
        '/api/v1/dayquestion/answer',
        form,
        {
          ifUnanswered: checkSaved(
            async () => {
              const question = await fetchSameQuestion()
              return question.status > 0 ? { data: question } : undefined
            },
            { record: 'data' },
          ),
        },
      )
      // An older answer with the open question may still arrive.
      loads.drop()
      this.answeredAt = performance.now()
      this.setDayQuestion(data.data)
    },
  },
})
