import { portalModule } from './http'
import type { Person } from './people'

/** News. */
export interface NewsWorld {}

export function exampleNews(_people: Person[]): NewsWorld {
  return {}
}

export const news = portalModule()
