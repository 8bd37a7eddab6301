import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, type Id } from '@/core/store/entities'
import { emptyList, type Paged } from '@/patterns/lists/paged'

/** Learning progress of a team or member. */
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

/** A department, with the user's rights. */
export interface Team {
  id: Id
  title: string
  statistics: TeamStatistics
  childsTeamCount: number
  head: { name: string; avatar?: UserAvatar } | null
  /** The user is its head. */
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
  /** Seconds since 1970, as text; empty if unknown. */
  lastActivityDate: string
  avatar: UserAvatar
  telegram: string
  whatsapp: string
  /** Has the app's messenger. */
  messenger: boolean
  /** 0 for a woman, 1 for a man. */
  gender: number | null
  statistics: LearningCounts
  /** The member's departments; only in lists of several departments. */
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

/** Keeps the known statistics if the portal leaves them out. */
export function putTeams(records: readonly Partial<Team>[]): void {
  teams.put(
    records.map(({ statistics, ...team }) => ({ ...team, ...(statistics && { statistics }) })),
  )
}

/** Ids of members, with their total number. */
export interface MemberList extends Paged<Id> {
  total: number
}

export const emptyMembers = (): MemberList => ({ ...emptyList<Id>(), total: 0 })

/**
 * Id of the department through which a member's card opens their materials; 0 if the user may not. In a list
 * of several departments each member has their own.
 */
export function departmentOf(
  member: TeamMember,
  list: { teamId: Id; isHead: boolean },
): { teamId: Id; isHead: boolean } {
  const firstDepartment = member.departments[0]
  if (list.isHead || list.teamId !== 0 || !firstDepartment?.isHead) return list
  return { teamId: firstDepartment.id, isHead: true }
}
