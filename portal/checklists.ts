import { portalModule } from './http'
import type { Person } from './people'

/** Checklists. */
export interface ChecklistsWorld {}

export function exampleChecklists(_people: Person[]): ChecklistsWorld {
  return {}
}

export const checklists = portalModule()
