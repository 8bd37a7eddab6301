import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { coerceTo } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'

export interface NpsQuestion {
  id: Id
  text: string
  /** 0 to 10; null before the rating. */
  value?: number | null
  comment?: string | null
}

export const isRated = ({ value }: NpsQuestion) => typeof value === 'number'

export interface NpsSurvey {
  /** The address on the portal. */
  url: string
  submitted: boolean
  questions: NpsQuestion[]
}

declare module '@/core/modules/shared-components' {
  interface SharedComponents {
    /** Takes a survey or only its address. Answers with the survey after it is sent. */
    'nps-window': { props: { propsNps?: Partial<NpsSurvey> }; answer: NpsSurvey }
  }
}

/** Surveys are always requested from the current portal, whatever host their address contains. */
const pathOf = (url: string) => new URL(url).pathname

export const useNpsStore = defineStore('nps', {
  actions: {
    async getNpsByUrl({ url }: { url: string }) {
      const { data } = await portalHttpClient.get<{ nps: NpsSurvey }>(pathOf(url))
      return coerceTo({ url, submitted: false, questions: [] }, data.nps)
    },

    async sendAnswers({
      url,
      questions,
    }: Pick<NpsSurvey, 'url' | 'questions'>): Promise<NpsSurvey> {
      const rated = questions.filter(isRated)
      if (rated.length === 0) throw new Error('no answers')
      const answers = rated.map(({ id, value, comment }) => [id, { value, comment }])
      const form = toFormData({ questions: Object.fromEntries(answers) })
      const { data } = await portalHttpClient.post<{ nps: NpsSurvey }>(pathOf(url), form, {
        ifUnanswered: checkSaved(async () => {
          const nps = await this.getNpsByUrl({ url })
          return nps.submitted ? { nps } : undefined
        }),
      })
      return coerceTo({ url, submitted: true, questions: [] }, data.nps)
    },
  },
})
