import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, type Id } from '@/core/store/entities'
import { emptyList, type Paged } from '@/patterns/lists/paged'

/** How far the learning of a team or of one person has come. */
export interface LearningCounts {
  /** Problems, such as missed deadlines. */
  issuesCount: number
  materialsCount: number
  completedCount: number
}

export interface TeamStatistics extends LearningCounts {
  percent: number
}

const noCounts = (): LearningCounts => ({ issuesCount: 0, materialsCount: 0, completedCount: 0 })
export const noStatistics = (): TeamStatistics => ({ percent: 0, ...noCounts() })

/** A department as the person who reads sees it. */
export interface Team {
  id: Id
  title: string
  statistics: TeamStatistics
  childsTeamCount: number
  head: { name: string; avatar?: UserAvatar } | null
  /** The reader heads it. */
  isHead: boolean
  membersCount: number
}

export interface TeamMember {
  id: Id
  name: string
  phone: string
  email: string
  post: string
  online: boolean
  /** Seconds since 1970, as text; empty when nobody knows. */
  lastActivityDate: string
  avatar: UserAvatar
  telegram: string
  whatsapp: string
  /** Can be written to in the messenger of the app. */
  messenger: boolean
  /** 0 for a woman, 1 for a man. */
  gender: number | null
  statistics: LearningCounts
  /** Where the person belongs; told in lists that join several departments. */
  departments: { id: Id; isHead: boolean }[]
}

export const teams = entityTable<Team>('team', () => ({
  title: '',
  statistics: noStatistics(),
  childsTeamCount: 0,
  head: null,
  isHead: false,
  membersCount: 0,
}))

export const teamMembers = entityTable<TeamMember>('team-member', () => ({
  name: '',
  phone: '',
  email: '',
  post: '',
  online: false,
  lastActivityDate: '',
  avatar: null,
  telegram: '',
  whatsapp: '',
  messenger: false,
  gender: null,
  statistics: noCounts(),
  departments: [],
}))

/** Statistics that the portal leaves out stay as they were. */
export function putTeams(records: readonly Partial<Team>[]): void {
  teams.put(
    records.map(({ statistics, ...team }) => ({ ...team, ...(statistics && { statistics }) })),
  )
}

/** The ids of people, page by page, and how many there are on all pages. */
export interface MemberList extends Paged<Id> {
  total: number
}

export const emptyMembers = (): MemberList => ({ ...emptyList<Id>(), total: 0 })

/**
 * The department whose materials a card of the list may open. A list that joins departments tells it
 * with each person; 0 means none.
 */
export function departmentOf(
  member: TeamMember,
  list: { teamId: Id; isHead: boolean },
): { teamId: Id; isHead: boolean } {
  const firstDepartment = member.departments[0]
  if (list.isHead || list.teamId !== 0 || !firstDepartment?.isHead) return list
  return { teamId: firstDepartment.id, isHead: true }
}
