import { portalModule } from './http'
import type { Person } from './people'

/** Efficiency indicators. */
export interface EfficiencyWorld {}

export function exampleEfficiency(_people: Person[]): EfficiencyWorld {
  return {}
}

export const efficiency = portalModule()
