import { portalModule } from './http'
import type { Person } from './people'

/** Quests, of students and of mentors. */
export interface QuestsWorld {}

export function exampleQuests(_people: Person[]): QuestsWorld {
  return {}
}

export const quests = portalModule()
