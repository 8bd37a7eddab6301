import { watch } from 'vue'
import { afterFirstRender } from '@/core/first-render'
import { useNetworkStore } from '@/core/offline/network'
import { replayStoredRequests } from '@/core/offline/replay'
import { dropAbandonedRequests } from '@/core/offline/waiting'
import { isOnline, onAppState, onNetworkChange } from '@/core/phone/app'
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
  const update = (status: boolean) => {
    network.setStatus(status)
    if (!status) return
    void replayStoredRequests()
    applyChangedLanguage()
  }
  onNetworkChange((status) => {
    update(status)
    // After a start without a network these loads haven't run yet.
    if (status && auth.isSignedIn) startFirstBootLoads()
  })
  // The portal may be up again when the user returns to the app.
  onAppState((isActive) => {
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
  // The portal has moved: repeat at once what its old address didn't answer.
  const platform = usePlatformStore()
  watch(
    () => platform.baseUrl,
    () => {
      void replayStoredRequests()
      if (auth.isSignedIn) startFirstBootLoads()
    },
    { flush: 'sync' },
  )
  await isOnline().then(update, () => {})
}
