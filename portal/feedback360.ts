import { portalModule } from './http'
import type { Person } from './people'

/** 360-degree feedback. */
export interface Feedback360World {}

export function exampleFeedback360(_people: Person[]): Feedback360World {
  return {}
}

export const feedback360 = portalModule()
