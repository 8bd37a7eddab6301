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

/** Progress is null without goals or an approved plan. */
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

const noProgress = {
  goals: { progress: null },
  developmentPlan: { progress: null, status: null },
}

/** The portal's path for each tab. */
const paths = { my_team: 'team', employees: 'employees' }

export type PeopleTab = keyof typeof paths

export const usePlansTeamStore = defineStore('plansTeam', {
  state: () => ({
    /** The unfiltered lists. */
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
        items: rowsOfPeople(toArray(data.items, noProgress)),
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
        // The portal expects a text for checkbox filters here.
        ...filters
          .filter((filter) => !isPeriod(filter))
          .map((filter) => (filter.type === 'checkbox' ? { ...filter, type: 'text' } : filter)),
        ...filters.filter(isPeriod),
      ]
    },
  },
})
