import { portalModule } from './http'
import type { Person } from './people'

/** Surveys, and the reviews of materials. */
export interface QuizzesWorld {}

export function exampleQuizzes(_people: Person[]): QuizzesWorld {
  return {}
}

export const quizzes = portalModule()
