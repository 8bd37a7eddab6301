import { portalHttpClient, toTuple } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'

/** Reports to the portal every 30 seconds if the user has been active. */
export function startActivityPing(): void {
  const auth = useAuthStore()
  let isActive = true
  const noteActivity = () => {
    isActive = true
  }
  // Also clicks that a component stops, as those on buttons within cards.
  addEventListener('click', noteActivity, { capture: true })
  addEventListener('resize', noteActivity)
  setInterval(() => {
    if (!isActive || !auth.isSignedIn) return
    isActive = false
    void toTuple(portalHttpClient.get('/api/v1/ping', { isWrite: true }))
  }, 30_000)
}
