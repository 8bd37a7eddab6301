import { portalModule } from './http'
import type { Person } from './people'

/** Stars, and who got them. */
export interface StarsWorld {}

export function exampleStars(_people: Person[]): StarsWorld {
  return {}
}

export const stars = portalModule()
