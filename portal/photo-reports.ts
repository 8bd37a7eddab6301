import { portalModule } from './http'
import type { Person } from './people'

/** Photo reports. */
export interface PhotoReportsWorld {}

export function examplePhotoReports(_people: Person[]): PhotoReportsWorld {
  return {}
}

export const photoReports = portalModule()
