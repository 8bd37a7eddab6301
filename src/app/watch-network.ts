import { watch } from 'vue'
import { afterFirstRender } from '@/core/first-render'
import { useNetworkStore } from '@/core/offline/network'
import { onReconnect } from '@/core/offline/on-reconnect'
import { replayStoredRequests } from '@/core/offline/replay'
import { dropAbandonedRequests } from '@/core/offline/waiting'
import { isOnline, onAppState, onNetworkChange } from '@/core/phone/app'
import { followAppState } from '@/core/portal/await-portal'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { applyChangedLanguage } from '@/core/session/language'
import { startFirstBootLoads } from '@/core/session/session-start'

/**
 * Updates the network's status and sends queued writes when it returns. Resolves once the phone has reported
 * the status: wait for it before the first page, which would use that of the last run.
 */
export async function watchNetwork(): Promise<void> {
  const network = useNetworkStore()
  const auth = useAuthStore()
  onNetworkChange(network.setStatus)
  // The portal may be up again when the user returns to the app.
  onAppState((isActive) => {
    followAppState(isActive)
    if (isActive) void replayStoredRequests()
  })
  // Browser windows share the queue.
  addEventListener('storage', ({ key }) => {
    if (key?.startsWith('quorvane.queue/')) network.readRequests()
  })
  void afterFirstRender().then(dropAbandonedRequests)
  // Queued writes of an earlier session are sent when their user signs in again.
  watch(
    () => auth.userId,
    () => void replayStoredRequests(),
  )
  await isOnline().then(network.setStatus, () => {})
  void replayStoredRequests()
  const platform = usePlatformStore()
  // The network is back, or the portal has moved.
  watch(
    [() => network.reconnects, () => platform.baseUrl],
    () => {
      void replayStoredRequests()
      applyChangedLanguage()
    },
    { flush: 'sync' },
  )
  // After a start without a network or an answer these loads are still missing.
  onReconnect(() => auth.isSignedIn && startFirstBootLoads())
}
