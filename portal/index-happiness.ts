import { portalModule } from './http'
import type { Person } from './people'

/** The happiness index. */
export interface IndexHappinessWorld {}

export function exampleIndexHappiness(_people: Person[]): IndexHappinessWorld {
  return {}
}

export const indexHappiness = portalModule()
