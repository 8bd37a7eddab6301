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
  /** Points won. */
  score: number
  /** The portal has put a new question in place of the former one. */
  modified: boolean
  /** When the next one comes, in milliseconds. */
  nextAt: number
}

interface SentDayQuestion extends Omit<DayQuestion, 'status' | 'nextAt'> {
  status: 0 | 1 | 2
  /** Seconds until the next one. */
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
    /** Null: the portal has none; undefined: it hasn't told yet. */
    dayQuestion: undefined as DayQuestion | null | undefined,
    /** When the portal last took an answer. */
    answeredAt: 0,
  }),
  actions: {
    /** What the home page's answer tells of it. It may not know yet what has been answered since. */
    setHome(homeData: unknown, requestedAt: number) {
      if (requestedAt >= this.answeredAt) this.setDayQuestion(homeData)
    },

    /** No question comes as null, as an empty record or as an empty list. */
    setDayQuestion(sent: unknown) {
      const { status, timer, ...question } = (sent ?? {}) as SentDayQuestion
      // Of an answered one the portal may tell only how it came out.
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
      /** After a night without a network the answer would count for the next day's question. */
      async function askedNow() {
        const now = await fetchQuestion()
        if (now && hasSameWords(now.text, text)) return now
        throw new Refusal(t('dayquestion.views.ModalDayQuestion.changed'))
      }
      await askedNow()
      const { data } = await portalHttpClient.post<{ data: SentDayQuestion }>(
        '/api/v1/dayquestion/answer',
        form,
        {
          ifUnanswered: checkSaved(
            async () => {
              const now = await askedNow()
              return now.status > 0 ? { data: now } : undefined
            },
            { record: 'data' },
          ),
        },
      )
      // The question as it was before may still be on its way.
      loads.drop()
      this.answeredAt = performance.now()
      this.setDayQuestion(data.data)
    },
  },
})
