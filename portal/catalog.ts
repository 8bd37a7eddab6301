import { portalModule } from './http'
import type { Person } from './people'

/** The catalogue of prizes. */
export interface CatalogWorld {}

export function exampleCatalog(_people: Person[]): CatalogWorld {
  return {}
}

export const catalog = portalModule()
