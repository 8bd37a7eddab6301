import { defineStore } from 'pinia'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import {
  readFilters,
  type FilterDefinition,
  type FilterFormValues,
} from '@/patterns/filters/filter'
import {
  emptyList,
  hasMoreAfter,
  rowsOfPeople,
  type Page,
  type Pagination,
} from '@/patterns/lists/paged'
import type { PlanStatus } from '../plans/plan'

/** One of the people whom a manager leads; null where there is nothing to measure. */
export interface PlansTeamRow {
  user: {
    id: Id
    name: string
    post?: string
    avatar?: UserAvatar
    deleted?: boolean
    online?: boolean
  }
  goals: { progress: number | null; inRisk: boolean }
  developmentPlan: { progress: number | null; status: PlanStatus | null }
}

export interface PlansTeamMember extends PlansTeamRow {
  id: Id
}

const nothingToMeasure = {
  goals: { progress: null },
  developmentPlan: { progress: null, status: null },
}

/** The portal's names of the lists, by the tabs that show them. */
const paths = { my_team: 'team', employees: 'employees' }

export type PeopleTab = keyof typeof paths

export const usePlansTeamStore = defineStore('plansTeam', {
  state: () => ({
    /** Without a filter. */
    people: { my_team: emptyList<PlansTeamMember>(), employees: emptyList<PlansTeamMember>() },
    filters: [] as FilterDefinition[],
  }),
  actions: {
    async getPeople({
      tab,
      page,
      filter,
    }: {
      tab: PeopleTab
      page: number
      filter: FilterFormValues
    }): Promise<Page<PlansTeamMember>> {
      const { data } = await portalHttpClient.get<{
        items?: PlansTeamRow[]
        pagination: Pagination
      }>(`/api/v1/development_plan/${paths[tab]}`, { params: { ...filter, page } })
      return {
        items: rowsOfPeople(toArray(data.items, nothingToMeasure)),
        hasMore: hasMoreAfter(data.pagination),
      }
    },
    async getFilters() {
      const { data } = await portalHttpClient.get<{ filters: FilterDefinition[] }>(
        '/api/v1/filters',
      )
      const isPeriod = ({ type }: FilterDefinition) => type === 'date_interval'
      const filters = readFilters(data.filters)
      this.filters = [
        // What others would tick is typed here.
        ...filters
          .filter((filter) => !isPeriod(filter))
          .map((filter) => (filter.type === 'checkbox' ? { ...filter, type: 'text' } : filter)),
        ...filters.filter(isPeriod),
      ]
    },
  },
})
