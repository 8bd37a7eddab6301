import type { PlansListType } from '../constants'
import type { Goal } from './goal'

export type GoalRight = 'approve' | 'edit' | 'complete' | 'delete' | 'progress'

interface Viewer {
  listType: PlansListType
  /** Somebody looks at the goals of one of their people. */
  isManager: boolean
}

/** What may be done with a goal: once it is approved, its owner only notes the progress. */
export function goalRights(goal: Goal, { listType, isManager }: Viewer): GoalRight[] {
  const isActive = listType === 'active'
  const isFree = isManager || !goal.approvedById
  const rights: [GoalRight, boolean][] = [
    ['approve', isManager && isActive && !goal.approvedById],
    ['edit', isFree && isActive],
    ['complete', isFree && isActive],
    ['delete', isFree],
  ]
  const open = goal.isBlockedByApprove ? [] : rights.filter(([, isOpen]) => isOpen)
  return [...open.map(([right]) => right), ...(isActive ? (['progress'] as const) : [])]
}

/** Key results are edited and deleted with the rights of their goal, and only while it is active. */
export function keyResultRights(
  result: Goal,
  ofGoal: readonly GoalRight[],
  { listType }: Pick<Viewer, 'listType'>,
): GoalRight[] {
  if (listType === 'completed') return []
  const menu: GoalRight[] = result.isBlockedByApprove ? [] : ['edit', 'delete']
  return [...menu, 'progress' as const].filter((right) => ofGoal.includes(right))
}
