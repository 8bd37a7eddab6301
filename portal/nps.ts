import { portalModule } from './http'
import type { Person } from './people'

/** The NPS survey. */
export interface NpsWorld {}

export function exampleNps(_people: Person[]): NpsWorld {
  return {}
}

export const nps = portalModule()
