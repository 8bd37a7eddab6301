import { watch } from 'vue'
import { afterFirstRender } from '@/core/first-render'
import { useNetworkStore } from '@/core/offline/network'
import { replayStoredRequests } from '@/core/offline/replay'
import { dropAbandonedWrites } from '@/core/offline/waiting'
import { isOnline, onAppState, onNetworkChange } from '@/core/phone/app'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { catchUpWithLanguage } from '@/core/session/language'
import { startFirstBootLoads } from '@/core/session/session-start'

/**
 * Keeps the stores in step with the network and sends what waited for it. Resolves when the phone has
 * told whether there is one: the first page would else go by the last run.
 */
export async function watchNetwork(): Promise<void> {
  const network = useNetworkStore()
  const auth = useAuthStore()
  const update = (status: boolean) => {
    network.setStatus(status)
    if (!status) return
    void replayStoredRequests()
    catchUpWithLanguage()
  }
  onNetworkChange((status) => {
    update(status)
    // A start without a network has asked for nothing yet, not even for what is open.
    if (status && auth.isSignedIn) startFirstBootLoads()
  })
  // A portal that didn't answer is asked again when the user takes up the phone.
  onAppState((isActive) => {
    if (isActive) void replayStoredRequests()
  })
  // Another window of the browser shares the queue.
  addEventListener('storage', ({ key }) => {
    if (key?.startsWith('quorvane.queue/')) network.readRequests()
  })
  void afterFirstRender().then(dropAbandonedWrites)
  // What was written before a session ended goes out when its person is back.
  watch(
    () => auth.userId,
    () => void replayStoredRequests(),
  )
  // A portal that has moved gets and answers at once what its old address didn't any more.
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
