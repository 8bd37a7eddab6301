import { portalModule } from './http'
import type { Person } from './people'

/** Pulse. */
export interface PulseWorld {}

export function examplePulse(_people: Person[]): PulseWorld {
  return {}
}

export const pulse = portalModule()
