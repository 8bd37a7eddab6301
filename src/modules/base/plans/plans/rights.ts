import { sameId, type Id } from '@/core/store/entities'
import { parseDay } from '@/core/texts'
import type { Dayjs } from '@/core/texts/dayjs'
import type { DevelopmentPlan } from './plan'

export type PlanAction = 'edit' | 'complete' | 'confirmation' | 'approve' | 'create'

/** What the reader may do with the active plan; only somebody without one gets a new one. */
export function planSteps(plan: DevelopmentPlan | undefined, readerId: Id): PlanAction[] {
  if (!plan) return ['create']
  const { isBlockedByApprove, sentForApproveAt, approvedAt } = plan
  const isOwn = sameId(plan.userId, readerId)
  const steps: [PlanAction, boolean][] = [
    ['edit', !isOwn || !isBlockedByApprove],
    ['complete', !isOwn && Boolean(approvedAt)],
    ['confirmation', isOwn && !sentForApproveAt && !approvedAt],
    ['approve', !isOwn && Boolean(sentForApproveAt) && !approvedAt],
  ]
  return steps.filter(([, isOpen]) => isOpen).map(([step]) => step)
}

/** An active plan on its way through approval is its manager's to delete. */
export function canDelete(
  { userId, sentForApproveAt, approvedAt }: DevelopmentPlan,
  readerId: Id,
): boolean {
  return !sameId(userId, readerId) || !(sentForApproveAt || approvedAt)
}

/** Whole days from this morning, so yesterday evening is still "near". */
export function deadlineState(deadline: Dayjs): 'expired' | 'near' | 'far' {
  const days = deadline.diff(parseDay().startOf('day'), 'day')
  if (days < 0) return 'expired'
  return days <= 7 ? 'near' : 'far'
}
