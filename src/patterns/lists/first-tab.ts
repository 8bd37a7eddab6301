import { OfflineError } from '@/core/offline/offline-error'

/** For tabs that fail to load: a `FirstTabPage` waits for the network, and otherwise opens the module without them. */
export function noneUnlessOffline(error: unknown): never[] {
  if (error instanceof OfflineError) throw error
  return []
}
