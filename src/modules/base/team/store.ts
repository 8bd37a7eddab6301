import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { coerceTo, toArray, withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import {
  readFilters,
  type FilterDefinition,
  type FilterFormValues,
} from '@/patterns/filters/filter'
import {
  emptyList,
  hasMoreAfter,
  putPage,
  type Page,
  type Paged,
  type Pagination,
} from '@/patterns/lists/paged'
import type { MaterialCategory, TeamMemberMaterial } from './material'
import {
  emptyMembers,
  noStatistics,
  putTeams,
  teamMembers,
  type MemberList,
  type Team,
  type TeamMember,
  type TeamStatistics,
} from './team'

export const sorts = [
  { id: 0, value: '', title: 'team.store.items_sort_reset' },
  { id: 1, value: 'assigned', title: 'team.store.items_sort_by_assigned_date' },
  { id: 2, value: 'completed', title: 'team.store.items_sort_by_learned_date' },
  { id: 3, value: 'deadline', title: 'team.store.items_sort_by_deadline_date' },
] as const

export type Sort = (typeof sorts)[number]

interface MembersAnswer {
  members: Partial<TeamMember>[]
  pagination: Pagination
}

export interface MemberPage extends Page<Id> {
  total: number
}

export interface MemberAddress {
  teamId: Id
  memberId: Id
}

/** The lists of a department. */
interface Department {
  teams: Paged<Id>
  members: MemberList
  /** Without the members of subdepartments. */
  ownMembers: MemberList
}

function takeMembers({ members: sent, pagination }: MembersAnswer): MemberPage {
  const members = toArray(sent)
  teamMembers.put(members)
  return {
    items: members.map(({ id }) => id!),
    hasMore: hasMoreAfter(pagination),
    total: pagination?.totalRecords ?? 0,
  }
}

export const useTeamStore = defineStore('team', {
  state: () => ({
    /** The user's departments and their progress; undefined until loaded. */
    teams: undefined as Id[] | undefined,
    statistics: undefined as TeamStatistics | undefined,
    /** Members of all these departments. */
    members: emptyMembers(),
    departments: {} as Record<string, Department>,
    /** The department that is shown without its subdepartments. */
    onlyCurrentTeamMembers: null as string | null,
    activeSort: { id: 0, value: '', order: '' } as { id: number; value: string; order: string },
    /** Filters for the head; null until loaded. */
    filters: null as FilterDefinition[] | null,
  }),
  actions: {
    async getTeams() {
      const { data } = await portalHttpClient.get<{ teams: Team[] }>('/api/v1/team')
      const teams = toArray(data.teams)
      putTeams(teams)
      this.teams = teams.flatMap(({ id }) => id ?? [])
    },
    async getStatistics() {
      const { data } = await portalHttpClient.get<{ statistics: TeamStatistics }>(
        '/api/v1/team/statistics',
      )
      this.statistics = coerceTo(noStatistics(), data.statistics)
    },
    async getUserTeamMembers({ page, filter }: { page: number; filter: FilterFormValues }) {
      const { data } = await portalHttpClient.get<MembersAnswer>('/api/v1/team/members', {
        params: { page, ...filter },
      })
      return takeMembers(data)
    },

    /** Resets the switch for subdepartments when another department is opened. */
    openDepartment(id: string): Department {
      if (this.onlyCurrentTeamMembers !== id) this.onlyCurrentTeamMembers = null
      this.departments[id] ??= {
        teams: emptyList(),
        members: emptyMembers(),
        ownMembers: emptyMembers(),
      }
      return this.departments[id]
    },
    async getTeamById({
      teamId,
      page,
      filter,
    }: {
      teamId: Id
      page: number
      filter: FilterFormValues
    }) {
      const { data } = await portalHttpClient.get<MembersAnswer & { team: Team }>(
        portalPath`/api/v1/team/${teamId}`,
        { params: { page, ...filter } },
      )
      putTeams([withId({ ...data.team }, teamId)])
      return takeMembers(data)
    },
    async getDepartmentsByTeamId({ id, page }: { id: Id; page: number }): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<{ teams: Team[]; pagination: Pagination }>(
        portalPath`/api/v1/team/${id}/list`,
        { params: { page, pageSize: 999 } },
      )
      return putPage(putTeams, { items: data.teams, pagination: data.pagination })
    },
    async getFilters() {
      try {
        const { data } = await portalHttpClient.get<{ filters: FilterDefinition[] }>(
          '/api/v1/team/filters',
        )
        this.filters = readFilters(data.filters)
      } finally {
        // After an error the form is shown without these fields.
        this.filters ??= []
      }
    },

    async getTeamMember({
      teamId,
      memberId,
      category: type,
      ...params
    }: MemberAddress & {
      page: number
      category: string
      term: string
      sort: string
      order: string
    }) {
      const { data } = await portalHttpClient.get<{
        user: Partial<TeamMember>
        categories: MaterialCategory[]
        materials: TeamMemberMaterial[]
        pagination: Pagination
      }>(portalPath`/api/v1/team/${teamId}/user/${memberId}`, { params: { ...params, type } })
      teamMembers.put(withId({ ...data.user }, memberId))
      // Both lists may be missing for a member without materials.
      const { categories, materials, pagination } = data
      return {
        categories: toArray(categories),
        materials: toArray(materials, { title: '' }),
        pagination,
      }
    },
    /** A GET that writes: it must not be prefetched or repeated. */
    async assignMaterial({
      teamId,
      memberId,
      type,
      id,
      title,
      assignDate,
    }: MemberAddress & Pick<TeamMemberMaterial, 'type' | 'id' | 'title' | 'assignDate'>) {
      const find = async () => {
        const query = { page: 1, category: type, term: title, sort: '', order: '' }
        const { materials } = await this.getTeamMember({ teamId, memberId, ...query })
        const material = materials.find(
          (one) => sameId(one.id, id) && String(one.assignDate) !== String(assignDate),
        )
        return material && { material }
      }
      const { data } = await portalHttpClient.get<{ material: TeamMemberMaterial }>(
        portalPath`/api/v1/team/${teamId}/user/${memberId}/assign/${type}/${id}`,
        { ifUnanswered: checkSaved(find, { record: 'material' }) },
      )
      return data.material
    },

    /** Choosing the same again reverses the order. */
    setActiveSort({ id, value }: Sort) {
      const isSame = id === this.activeSort.id
      const order = isSame && this.activeSort.order === 'ASC' ? 'DESC' : 'ASC'
      this.activeSort = { id, value, order: id === 0 ? '' : order }
    },
  },
})
