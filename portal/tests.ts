import { portalModule } from './http'
import type { Person } from './people'

/** Tests and their results. */
export interface TestsWorld {}

export function exampleTests(_people: Person[]): TestsWorld {
  return {}
}

export const tests = portalModule()
