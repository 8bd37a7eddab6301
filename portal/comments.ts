import { portalModule } from './http'
import type { Person } from './people'

/** Comments on materials and posts. */
export interface CommentsWorld {}

export function exampleComments(_people: Person[]): CommentsWorld {
  return {}
}

export const comments = portalModule()
