import { portalModule } from './http'
import type { Person } from './people'

/** Who is notified of what. */
export interface NotificationManagerWorld {}

export function exampleNotificationManager(_people: Person[]): NotificationManagerWorld {
  return {}
}

export const notificationManager = portalModule()
