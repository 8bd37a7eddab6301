import { tellModules } from '@/core/modules/registry'
import { useNetworkStore } from '@/core/offline/network'
import { replayStoredRequests } from '@/core/offline/replay'
import { isOnline, onNetworkChange } from '@/core/phone/app'
import { reloadForLanguage } from '@/core/session/language'

/** Keeps the stores in step with the network and sends what waited for it. */
export function followNetwork(): void {
  const network = useNetworkStore()
  const follow = (status: boolean) => {
    network.setStatus(status)
    if (!status) return
    void replayStoredRequests()
    reloadForLanguage()
  }
  isOnline().then(follow, () => {})
  onNetworkChange((status) => {
    follow(status)
    tellModules('onNetworkChange', status)
  })
}
