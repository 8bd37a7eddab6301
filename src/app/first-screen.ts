import type { Router } from 'vue-router'
import { expectFirstScreen, firstScreen } from '@/core/first-screen'
import { transport } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'

/**
 * Whoever is signed in sees home at once, as the phone remembers it. What the portal has to add is
 * asked for behind it: ten calls and their answers would hold up a slow phone just then. Other pages may
 * need an answer on their way in.
 */
export function showBeforeAsking(router: Router): void {
  expectFirstScreen(router.isReady())
  if (!useAuthStore().isSignedIn || location.pathname !== '/') return
  const { pass } = transport
  transport.pass = async (request, next) => {
    await firstScreen()
    return pass(request, next)
  }
  void firstScreen().then(() => (transport.pass = pass))
}
