import { portalModule } from './http'
import type { Person } from './people'

/** People's pages. */
export interface ProfilesWorld {}

export function exampleProfiles(_people: Person[]): ProfilesWorld {
  return {}
}

export const profiles = portalModule()
