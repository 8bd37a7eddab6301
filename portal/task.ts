import { portalModule } from './http'
import type { Person } from './people'

/** Tasks. */
export interface TasksWorld {}

export function exampleTasks(_people: Person[]): TasksWorld {
  return {}
}

export const tasks = portalModule()
