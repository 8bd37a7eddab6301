import { watch } from 'vue'
import { usePlatformStore } from '@/core/portal/platform'
import { useNetworkStore } from './network'

/** Runs each time the network comes back or the portal's address changes, until the calling component is gone. */
export function onReconnect(run: () => unknown): void {
  const network = useNetworkStore()
  const platform = usePlatformStore()
  watch(
    [() => network.isOffline, () => platform.baseUrl],
    ([isOffline]) => void (isOffline || run()),
  )
}
