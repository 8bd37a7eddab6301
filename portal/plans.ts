import { portalModule } from './http'
import type { Person } from './people'
import { examplePlanApproval, planApproval, type PlanApprovalWorld } from './plan-approval'

/** Development plans, their goals and competencies. (Study plans stand in plan.ts.) */
export interface DevelopmentPlansWorld extends PlanApprovalWorld {}

export function exampleDevelopmentPlans(_people: Person[]): DevelopmentPlansWorld {
  return { ...examplePlanApproval() }
}

export const developmentPlans = portalModule()
developmentPlans.route('/', planApproval)
