import type { RouteLocationRaw } from 'vue-router'
import type { PlansTabId } from '../constants'

const ownPages: Record<PlansTabId, string> = {
  my_goals: 'plans-my-goals',
  my_plans: 'plans-my-plans',
  my_competencies: 'plans-my-competencies',
  my_team: 'plans-my-team',
  employees: 'plans-employees',
}

const memberPages: Partial<Record<PlansTabId, string>> = {
  my_goals: 'plans-my-team-user-goals',
  my_plans: 'plans-my-team-user-plans',
  my_competencies: 'plans-my-team-user-competencies',
}

/** Undefined if the app has no page for the portal's tab. */
export function tabPage(tab: PlansTabId, userId?: string): RouteLocationRaw | undefined {
  const name = (userId ? memberPages : ownPages)[tab]
  return name ? { name, params: userId ? { userId } : {} } : undefined
}
