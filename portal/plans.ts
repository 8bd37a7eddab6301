import { portalModule } from './http'
import type { Person } from './people'

/** Development plans, their goals and competencies. (Study plans stand in plan.ts.) */
export interface DevelopmentPlansWorld {}

export function exampleDevelopmentPlans(_people: Person[]): DevelopmentPlansWorld {
  return {}
}

export const developmentPlans = portalModule()
