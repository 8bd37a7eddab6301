import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'
import type { Id } from '@/core/store/entities'
import { withKnownLists, type FeedCategory } from '@/patterns/feed/feed'
import { hasMoreAfter, type Pagination } from '@/patterns/lists/paged'

/** Why the user got or lost points. */
export interface StatisticRecord {
  id: Id
  date: string
  /** HTML. */
  message: string
  amount: number
}

/** A kind of points; `id` is the portal's type, as "karma". */
export interface ScoreCategory extends FeedCategory<StatisticRecord> {
  id: string
  /** The key of the app's own title, for kinds without one from the portal. */
  titleLocal: string
}

interface ScoreType {
  type: string
  title?: string
}

export const useStatisticStore = defineStore('statistic', {
  state: () => ({ categories: [] as ScoreCategory[] }),
  actions: {
    async getScoreTypes() {
      const { data } = await portalHttpClient.get<{ scoreTypes: ScoreType[] }>(address())
      const listed = toArray(data.scoreTypes)
        .filter(({ type }) => type)
        .map(({ type, title }) => ({
          id: type,
          title: title ?? '',
          titleLocal: `statistic.store.${type}_category`,
        }))
      this.categories = withKnownLists(this.categories, listed)
    },
    async getStatistic({ type, page }: { type: string; page: number }) {
      const { data } = await portalHttpClient.get<{
        items: StatisticRecord[]
        pagination: Pagination
      }>(address(), { params: { page, type } })
      return {
        items: toArray(data.items, { message: '', amount: 0 }),
        hasMore: hasMoreAfter(data.pagination),
      }
    },
  },
})

const address = () => portalPath`/api/v1/user/${useAuthStore().userId}/statistics`
