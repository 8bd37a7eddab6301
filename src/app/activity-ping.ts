import { portalHttpClient, toTuple } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'

/** Tells the portal every half minute that somebody is at work here, when somebody was. */
export function startActivityPing(): void {
  const auth = useAuthStore()
  let isActive = true
  for (const event of ['click', 'resize']) {
    window.addEventListener(event, () => {
      isActive = true
    })
  }
  setInterval(() => {
    if (!isActive || !auth.isSignedIn) return
    isActive = false
    void toTuple(portalHttpClient.get('/api/v1/ping', { isWrite: true }))
  }, 30_000)
}
