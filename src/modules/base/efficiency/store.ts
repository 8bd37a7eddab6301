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
  /** When the figures were read, in seconds; 0 or nothing when the portal doesn't tell. */
  date?: number
}

/** A period that the person has saved; both edges in seconds. */
export interface EfficiencySavedPeriod {
  id: Id
  periodStart: number
  periodEnd: number
}

/** Both days as DD.MM.YYYY. */
export interface CustomPeriod {
  startDate: string
  endDate: string
}

/** Nothing: the portal's own choice. */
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
    /** The chosen period, whose figures the cards show. */
    period: null as EfficiencyPeriodValue,
  }),
  actions: {
    /** Whoever taps quickly from period to period sees the last one. */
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

    /** Saves a new period, or a saved one anew when it has an id. */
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
      // One that was gone already comes without the others.
      if (data.periods) this.periods = toArray(data.periods)
      else await this.getData(this.period).catch(() => {})
      return this.periods
    },
  },
})

/** "2m 5s", as indicators and ratings write a duration. */
export function minutesAndSeconds(seconds: number): string {
  const text = 'efficiency.components.qv-efficiency-card'
  return `${Math.floor(seconds / 60)}${t(`${text}.min`)}${seconds % 60}${t(`${text}.sec`)}`
}
