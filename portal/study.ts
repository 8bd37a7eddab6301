import { portalModule } from './http'
import type { Person } from './people'

/** The study catalogue. */
export interface StudyWorld {}

export function exampleStudy(_people: Person[]): StudyWorld {
  return {}
}

export const study = portalModule()
