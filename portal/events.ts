import { portalModule } from './http'
import type { Person } from './people'

/** Events. */
export interface EventsWorld {}

export function exampleEvents(_people: Person[]): EventsWorld {
  return {}
}

export const events = portalModule()
