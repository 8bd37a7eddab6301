import { portalModule } from './http'
import type { Person } from './people'

/** The search. */
export interface SearchWorld {}

export function exampleSearch(_people: Person[]): SearchWorld {
  return {}
}

export const search = portalModule()
