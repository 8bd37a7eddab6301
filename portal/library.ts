import { portalModule } from './http'
import type { Person } from './people'

/** The library. */
export interface LibraryWorld {}

export function exampleLibrary(_people: Person[]): LibraryWorld {
  return {}
}

export const library = portalModule()
