import { nameOfAction, type StoreAction } from '@/core/store/actions'
import { useNetworkStore } from './network'

/**
 * What an action was asked to do without a network and hasn't sent yet, also before a restart. A form
 * whose write waits says so instead of offering to send it again.
 */
export function waitingWrites<Payload>(action: StoreAction<Payload>): Payload[] {
  const name = nameOfAction(action as StoreAction)
  return useNetworkStore()
    .ownRequests.filter((request) => request.action === name)
    .map(({ query }) => query as Payload)
}
