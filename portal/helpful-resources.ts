import { portalModule } from './http'
import type { Person } from './people'

/** Helpful resources. */
export interface HelpfulResourcesWorld {}

export function exampleHelpfulResources(_people: Person[]): HelpfulResourcesWorld {
  return {}
}

export const helpfulResources = portalModule()
