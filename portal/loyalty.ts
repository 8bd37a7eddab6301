import { portalModule } from './http'
import type { Person } from './people'

/** The loyalty programme. */
export interface LoyaltyWorld {}

export function exampleLoyalty(_people: Person[]): LoyaltyWorld {
  return {}
}

export const loyalty = portalModule()
