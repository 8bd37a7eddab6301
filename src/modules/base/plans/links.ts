import type { InterceptorRule } from '@/core/links/rules'
import type { InApiHandler } from '@/core/modules/module'
import { opensLink } from '@/core/push/actions'

export const plansLinks: InterceptorRule[] = [
  {
    title: 'План развития',
    example: '/development_plan/my_goals',
    regex: /^\/development_plan(.+)/,
    path: '/plans$1',
  },
]

const events = [
  'development_plan.approve',
  'development_plan.became.overdue',
  'development_plan.became.overdue_head',
  'development_plan.close_to_deadline',
  'development_plan.close_to_deadline_head',
  'development_plan.complete',
  'development_plan.create',
  'development_plan.delete',
  'development_plan.edit',
  'development_plan.goal_do',
  'development_plan.send_for_approve',
  'goals.approve',
  'goals.became.in_risk',
  'goals.became.overdue',
  'goals.complete',
  'goals.create',
  'goals.delete',
  'goals.do',
  'goals.edit',
  'goals.became.in_risk_head',
  'goals.became.overdue_head',
]

/** Most pushes bring the address of the owner's page. */
export const plansPushes: InApiHandler[] = events.map((event) => ({
  event,
  example: { url: '/development_plan/team/12/my_goals' },
  action: opensLink('/plans'),
}))
