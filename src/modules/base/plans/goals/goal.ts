import { asSent } from '@/core/portal/answer'
import { entityTable, sameId, type Id } from '@/core/store/entities'
import { today, type TimeValue } from '@/core/texts'
import type { Dayjs } from '@/core/texts/dayjs'
import type { PlansListType } from '../constants'
import { readDeadline } from '../deadline'

export interface GoalUnit {
  id: string
  text: string
  /** Shown behind numbers. */
  value?: string
}

export interface GoalPriority {
  id: string
  title: string
}

/** A goal or a key result. */
export interface Goal {
  id: Id
  title: string
  value: number
  progress: number
  /** The unit's id, or the whole unit. */
  valueUnit: string | GoalUnit
  priority: string
  deadlineAt: TimeValue
  inRisk: boolean
  /** Waits for approval: only the progress can be changed. */
  isBlockedByApprove: boolean
  approvedById: Id | null
  keyResults: Id[]
  /** Also set while the completion is being sent. */
  isCompleted: boolean
}

export type GoalAnswer = Partial<Omit<Goal, 'keyResults'>> & {
  id: Id
  keyResults?: GoalAnswer[] | null
}

export interface GoalStats {
  /** In per cent; `changed` is the difference made by the last change. */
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

/** Stores goals and their key results; returns the goals' ids. */
export function putGoals(answers: readonly GoalAnswer[]): Id[] {
  return answers.map(({ keyResults, approvedById, ...goal }) => {
    goals.put({
      ...goal,
      title: asSent(goal, 'title'),
      // Some portals send 0 instead of null.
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

/** A goal without a deadline has that of its first key result. It is overdue from the next day on. */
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

/** Undefined for priorities that a portal has added. */
export const goalPriorityIcon = (id: string) => priorityIcons[id]
