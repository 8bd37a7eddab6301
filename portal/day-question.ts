import { portalModule } from './http'
import type { Person } from './people'

/** The question of the day. */
export interface DayQuestionWorld {}

export function exampleDayQuestion(_people: Person[]): DayQuestionWorld {
  return {}
}

export const dayQuestion = portalModule()
