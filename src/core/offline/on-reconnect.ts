import { watch } from 'vue'
import { usePlatformStore } from '@/core/portal/platform'
import { useNetworkStore } from './network'

/**
 * Runs each time the network comes back or the portal's address changes, until the calling component is gone; also
 * when the portal answers after a single request without an answer (`awaitPortal`). Large uploads leave that out by
 * 'reconnects': one that the portal never takes would be sent again and again.
 */
export function onReconnect(run: () => unknown, count: 'returns' | 'reconnects' = 'returns'): void {
  const network = useNetworkStore()
  const platform = usePlatformStore()
  watch([() => network[count], () => platform.baseUrl], () => void (network.isOffline || run()))
}
