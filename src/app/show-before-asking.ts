import { expectFirstRender, afterFirstRender } from '@/core/first-render'
import { transport } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'

/**
 * Home comes at once as the phone remembers it, and the sign-in page needs nothing to stand there. What
 * the portal has to add is asked for behind them: ten calls and their answers would hold up a slow phone
 * just then. Other pages may need an answer on their way in.
 */
export function showBeforeAsking(page: Promise<unknown>): void {
  const isSignIn = location.pathname === '/login' && !useAuthStore().isSignedIn
  const holdCalls = location.pathname === '/' || isSignIn
  expectFirstRender(page, holdCalls)
  if (!holdCalls) return
  const { pass } = transport
  transport.pass = async (request, next) => {
    await afterFirstRender()
    return pass(request, next)
  }
}
