import { entityTable, sameId, type Id } from '@/core/store/entities'
import { today, type TimeValue } from '@/core/texts'
import type { Dayjs } from '@/core/texts/dayjs'
import type { PlansListType } from '../constants'
import { readDeadline } from '../deadline'

export interface GoalUnit {
  id: string
  text: string
  /** Stands behind numbers. */
  value?: string
}

export interface GoalPriority {
  id: string
  title: string
}

/** A goal, or one of the key results that it is split into. */
export interface Goal {
  id: Id
  title: string
  value: number
  progress: number
  /** The portal names the unit or sends it whole. */
  valueUnit: string | GoalUnit
  priority: string
  deadlineAt: TimeValue
  inRisk: boolean
  /** Nobody may change it until it is approved; only its progress goes on. */
  isBlockedByApprove: boolean
  approvedById: Id | null
  keyResults: Id[]
  /** Completed on this phone a moment ago. */
  isCompleted: boolean
}

export type GoalAnswer = Partial<Omit<Goal, 'keyResults'>> & {
  id: Id
  keyResults?: GoalAnswer[] | null
}

export interface GoalStats {
  /** Per cent; `changed` is how far the last change has moved it. */
  progress: { total: number; changed: number }
  done: number
  inProgress: number
  inRisk: number
  notStarted: number
  completed: number
}

export const noStats: GoalStats = {
  progress: { total: 0, changed: 0 },
  done: 0,
  inProgress: 0,
  inRisk: 0,
  notStarted: 0,
  completed: 0,
}

export const goals = entityTable<Goal>('goals', () => ({
  title: '',
  value: 0,
  progress: 0,
  valueUnit: '',
  priority: '',
  deadlineAt: null,
  inRisk: false,
  isBlockedByApprove: false,
  approvedById: null,
  keyResults: [],
  isCompleted: false,
}))

/** Takes goals of the portal with their key results; gives their ids. */
export function putGoals(answers: readonly GoalAnswer[]): Id[] {
  return answers.map(({ keyResults, approvedById, ...goal }) => {
    goals.put({
      ...goal,
      // Nobody is 0 to some portals.
      approvedById: sameId(approvedById, 0) ? null : approvedById,
      keyResults: putGoals(keyResults ?? []),
    })
    return goal.id
  })
}

export const keyResultsOf = (goal: Goal): Goal[] =>
  goal.keyResults.flatMap((id) => goals.get(id) ?? [])

export const unitId = ({ valueUnit }: Goal): string =>
  typeof valueUnit === 'string' ? valueUnit : (valueUnit?.id ?? '')

const isReached = ({ progress, value }: Goal): boolean => progress >= value

export interface GoalDeadline {
  date: Dayjs
  state?: 'overdue' | 'in_risk_zone'
}

/** A goal without a date of its own has that of its first key result; the last day still counts. */
export function deadlineOf(goal: Goal, listType: PlansListType): GoalDeadline | undefined {
  const date = readDeadline(goal.deadlineAt || keyResultsOf(goal)[0]?.deadlineAt)
  if (!date) return undefined
  if (listType === 'completed' || isReached(goal)) return { date }
  if (today.value > date.format('YYYY-MM-DD')) return { date, state: 'overdue' }
  return { date, state: goal.inRisk ? 'in_risk_zone' : undefined }
}

const priorityIcons: Record<
  string,
  { name: 'arrow-down-tall' | 'equal' | 'arrow-up-tall'; color: string }
> = {
  low: { name: 'arrow-down-tall', color: 'var(--qv-color-primary-500)' },
  medium: { name: 'equal', color: 'var(--qv-color-orange-500)' },
  high: { name: 'arrow-up-tall', color: 'var(--qv-color-danger-500)' },
}

/** Priorities that a portal has added have none. */
export const goalPriorityIcon = (id: string) => priorityIcons[id]
