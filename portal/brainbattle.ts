import { portalModule } from './http'
import type { Person } from './people'

/** Brain battles. */
export interface BrainbattleWorld {}

export function exampleBrainbattle(_people: Person[]): BrainbattleWorld {
  return {}
}

export const brainbattle = portalModule()
