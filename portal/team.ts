import { portalModule } from './http'
import type { Person } from './people'

/** A manager's team. */
export interface TeamWorld {}

export function exampleTeam(_people: Person[]): TeamWorld {
  return {}
}

export const team = portalModule()
