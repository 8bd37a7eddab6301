import { portalModule } from './http'
import type { Person } from './people'

/** Tilda pages. */
export interface TildaWorld {}

export function exampleTilda(_people: Person[]): TildaWorld {
  return {}
}

export const tilda = portalModule()
