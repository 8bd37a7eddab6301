import type { NavigationGuardReturn, RouteLocationNormalized } from 'vue-router'
import { useModulesStore } from '@/core/modules/modules'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { endSession } from '@/core/session/end-session'
import { exitPlatform } from '@/core/session/sign-out'
import { startFirstBootLoads } from '@/core/session/session-start'
import { stateOfRefused, withState } from './navigation-state'

declare module 'vue-router' {
  interface RouteMeta {
    /** The module whose availability decides about the page. */
    module?: string
    /** 'mobile-layout' when absent. */
    layout?: 'mobile-layout' | 'desktop-layout' | 'auth-layout' | 'pdf-layout' | 'tilda-layout'
    /** The parameter that only chooses a tab: the page stays when it changes. */
    tab?: string
    /** A page for people who aren't signed in … */
    forAnon?: boolean
    /** … once a portal is chosen. */
    platformRequired?: boolean
    /** The page uses words of the modules, whose texts otherwise follow behind the first screen. */
    needsModuleTexts?: boolean
    /** Open to everybody: the page that tells that there is no such page. */
    unguarded?: boolean
    /** The back button doesn't leave the page. */
    DISABLE_BACKBUTTON?: boolean
  }
}

/**
 * Who may see which page. It decides at once from what the stores hold; the loads that it starts at
 * the first page of a session come later.
 */
export function coreGuard(to: RouteLocationNormalized): NavigationGuardReturn {
  const { forAnon, platformRequired, module, unguarded } = to.meta
  if (unguarded) return true

  const platform = usePlatformStore()
  const { name: chosen, hardcoredPortalName: fixed } = platform
  // An update of the app has brought another one; nothing of the former portal goes there.
  if (fixed && chosen && chosen !== fixed) exitPlatform()
  if (platform.takeFixedPortal()) {
    platform.checkPlatform({ host: platform.name }).catch(() => {})
  }
  const hasPortal = platform.baseUrl !== ''
  if (!hasPortal && to.name !== 'platform' && !(forAnon && !platformRequired)) {
    return { name: 'platform' }
  }
  if (hasPortal && to.name === 'platform') return { name: 'login' }

  const auth = useAuthStore()
  if (!auth.isSignedIn) {
    // The portal has refused the token: what the last person left goes before anyone else comes.
    if (auth.userId !== '') {
      endSession(forAnon ? to.fullPath : undefined)
      return false
    }
    return forAnon ? true : { name: 'login' }
  }

  startFirstBootLoads()
  if (forAnon) return { name: 'dashboard' }
  if (module && !useModulesStore().getModulesAccessByName(module)) {
    return withState(
      { name: 'dummy', params: { module } },
      { to: { fullPath: to.fullPath, module, state: stateOfRefused(to.fullPath) } },
    )
  }
  return true
}
