import { portalModule } from './http'
import type { Person } from './people'

/** Documents to ask for. */
export interface DocumentsWorld {}

export function exampleDocuments(_people: Person[]): DocumentsWorld {
  return {}
}

export const documents = portalModule()
