import { sameId, type Id } from '@/core/store/entities'
import { parseDay } from '@/core/texts'
import type { Dayjs } from '@/core/texts/dayjs'
import type { DevelopmentPlan } from './plan'

export type PlanAction = 'edit' | 'complete' | 'confirmation' | 'approve' | 'create'

/** The viewer's actions for the active plan. A new plan can be created only if there is none. */
export function planSteps(plan: DevelopmentPlan | undefined, viewerId: Id): PlanAction[] {
  if (!plan) return ['create']
  const { isBlockedByApprove, sentForApproveAt, approvedAt } = plan
  const isOwn = sameId(plan.userId, viewerId)
  const steps: [PlanAction, boolean][] = [
    ['edit', !isOwn || !isBlockedByApprove],
    ['complete', !isOwn && Boolean(approvedAt)],
    ['confirmation', isOwn && !sentForApproveAt && !approvedAt],
    ['approve', !isOwn && Boolean(sentForApproveAt) && !approvedAt],
  ]
  return steps.filter(([, isOpen]) => isOpen).map(([step]) => step)
}

/** Once sent for approval, a plan can be deleted only by a manager. */
export function canDelete(
  { userId, sentForApproveAt, approvedAt }: DevelopmentPlan,
  viewerId: Id,
): boolean {
  return !sameId(userId, viewerId) || !(sentForApproveAt || approvedAt)
}

/** `diff` rounds towards zero, so yesterday evening still counts as "near". */
export function deadlineState(deadline: Dayjs): 'expired' | 'near' | 'far' {
  const days = deadline.diff(parseDay().startOf('day'), 'day')
  if (days < 0) return 'expired'
  return days <= 7 ? 'near' : 'far'
}
