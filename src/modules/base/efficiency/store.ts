import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { checkSavedInList } from '@/core/offline/check-saved-in-list'
import { toFormData } from '@/core/portal/form'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath, type IfUnanswered } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'
import type { Id } from '@/core/store/entities'
import { t } from '@/core/texts'

export interface EfficiencyIndicator {
  id: Id
  title: string
  value: number
  plan: number
  unit?: string
  /** When the value was measured, in seconds; 0 or missing if unknown. */
  date?: number
}

/** A period saved by the user; both dates in seconds. */
export interface EfficiencySavedPeriod {
  id: Id
  periodStart: number
  periodEnd: number
}

/** Both dates as DD.MM.YYYY. */
export interface CustomPeriod {
  startDate: string
  endDate: string
}

/** Null: the portal's default. */
export type EfficiencyPeriodValue = 'week' | 'month' | 'year' | CustomPeriod | null

interface EfficiencyAnswer {
  indicators: EfficiencyIndicator[]
  periods: EfficiencySavedPeriod[]
}

type SentPeriods = Pick<EfficiencyAnswer, 'periods'>

const inPath = ({ startDate, endDate }: CustomPeriod) => `${startDate}-${endDate}`
const address = () => portalPath`/api/v1/user/${useAuthStore().userId}/efficiency`
const loads = latest()

export const useEfficiencyStore = defineStore('efficiency', {
  state: () => ({
    items: [] as EfficiencyIndicator[],
    periods: [] as EfficiencySavedPeriod[],
    period: null as EfficiencyPeriodValue,
  }),
  actions: {
    async getData(period: EfficiencyPeriodValue) {
      const isNewest = loads.start()
      const part = typeof period === 'object' ? period && inPath(period) : period
      const { data } = await portalHttpClient.get<EfficiencyAnswer>(
        part ? `${address()}/${part}` : address(),
      )
      if (!isNewest()) return
      const indicator = { title: '', value: 0, plan: 0, date: 0 }
      this.$patch({
        items: toArray(data.indicators, indicator),
        periods: toArray(data.periods),
      })
    },

    /** Saves a new period, or changes the one with the given id. */
    async savePeriod({ id, ...dates }: CustomPeriod & { id?: Id }) {
      const period = inPath(dates)
      if (id !== undefined) return this.changePeriods(portalPath`/${id}`, { period })
      const ifUnanswered = checkSavedInList({
        cached: this.periods,
        list: async () => {
          await this.getData(this.period)
          return { items: this.periods }
        },
        isSame: () => true,
        answer: () => ({ periods: this.periods }),
      })
      return this.changePeriods('', { period }, ifUnanswered)
    },
    deletePeriod(id: Id) {
      return this.changePeriods(portalPath`/${id}/delete`)
    },
    async changePeriods(
      path: string,
      form?: { period: string },
      ifUnanswered: 'again' | IfUnanswered<SentPeriods> = 'again',
    ) {
      const { data } = await portalHttpClient.post<SentPeriods>(
        `${address()}/periods${path}`,
        form && toFormData(form),
        { ifUnanswered },
      )
      // The answer lacks the list if the period was already deleted.
      if (data.periods) this.periods = toArray(data.periods)
      else await this.getData(this.period).catch(() => {})
      return this.periods
    },
  },
})

/** A duration in indicators and ratings, such as "2m 5s". */
export function minutesAndSeconds(duration: number): string {
  const text = 'efficiency.components.qv-efficiency-card'
  const seconds = Math.round(duration)
  return `${Math.floor(seconds / 60)}${t(`${text}.min`)}${seconds % 60}${t(`${text}.sec`)}`
}
