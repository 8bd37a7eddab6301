import { portalModule } from './http'
import type { Person } from './people'

/** Study plans. (Development plans stand in plans.ts.) */
export interface StudyPlansWorld {}

export function exampleStudyPlans(_people: Person[]): StudyPlansWorld {
  return {}
}

export const studyPlans = portalModule()
