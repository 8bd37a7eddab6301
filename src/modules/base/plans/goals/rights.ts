import type { PlansListType } from '../constants'
import type { Goal } from './goal'

export type GoalRight = 'approve' | 'edit' | 'complete' | 'delete' | 'progress'

interface Viewer {
  listType: PlansListType
  /** A manager looks at an employee's goals. */
  isManager: boolean
}

/** The viewer's rights. The owner of an approved goal can only change its progress. */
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

/** A key result has at most the rights of its goal, and none once that is completed. */
export function keyResultRights(
  result: Goal,
  parentRights: readonly GoalRight[],
  { listType }: Pick<Viewer, 'listType'>,
): GoalRight[] {
  if (listType === 'completed') return []
  const menu: GoalRight[] = result.isBlockedByApprove ? [] : ['edit', 'delete']
  return [...menu, 'progress' as const].filter((right) => parentRights.includes(right))
}
