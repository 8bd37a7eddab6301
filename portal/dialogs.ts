import { portalModule } from './http'
import type { Person } from './people'

/** The dialogue trainer. */
export interface DialogsWorld {}

export function exampleDialogs(_people: Person[]): DialogsWorld {
  return {}
}

export const dialogs = portalModule()
