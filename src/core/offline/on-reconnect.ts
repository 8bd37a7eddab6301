import { watch } from 'vue'
import { usePlatformStore } from '@/core/portal/platform'
import { useNetworkStore } from './network'

/**
 * What failed or had to wait goes on: runs each time the network comes back, or a portal that has moved says
 * where it is, while its caller is there.
 */
export function onReconnect(run: () => unknown): void {
  const network = useNetworkStore()
  const platform = usePlatformStore()
  watch(
    [() => network.isOffline, () => platform.baseUrl],
    ([isOffline]) => void (isOffline || run()),
  )
}
