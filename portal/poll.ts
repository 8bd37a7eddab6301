import { portalModule } from './http'
import type { Person } from './people'

/** Polls. */
export interface PollsWorld {}

export function examplePolls(_people: Person[]): PollsWorld {
  return {}
}

export const polls = portalModule()
