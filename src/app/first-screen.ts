import type { Router } from 'vue-router'
import { expectFirstScreen, firstScreen } from '@/core/first-screen'
import { portalHttpClient } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'

/**
 * Whoever is signed in sees at once what the phone remembers. What the portal has to add is asked for
 * behind it: ten calls and their answers would hold up a slow phone just then.
 */
export function showBeforeAsking(router: Router): void {
  if (!useAuthStore().isSignedIn) return
  expectFirstScreen(router.isReady())
  const { request } = portalHttpClient.interceptors
  const hold = request.use(async (config) => {
    await firstScreen()
    return config
  })
  void firstScreen().then(() => request.eject(hold))
}
