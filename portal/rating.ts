import { portalModule } from './http'
import type { Person } from './people'

/** The rating. */
export interface RatingWorld {}

export function exampleRating(_people: Person[]): RatingWorld {
  return {}
}

export const rating = portalModule()
