import type { NavigationGuardReturn, RouteLocationNormalized } from 'vue-router'
import { useModulesStore } from '@/core/modules/modules'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { endSession } from '@/core/session/end-session'
import { exitPlatform } from '@/core/session/sign-out'
import { startFirstBootLoads } from '@/core/session/session-start'
import { stateOfRefused, withState } from './navigation-state'
import { redirectFrom } from './redirect'

declare module 'vue-router' {
  interface RouteMeta {
    /** The page is open only while the portal has this module open. */
    module?: string
    /** 'mobile-layout' when absent. */
    layout?: 'mobile-layout' | 'desktop-layout' | 'auth-layout' | 'pdf-layout' | 'tilda-layout'
    /** The parameter that only chooses a tab: the page isn't rebuilt when it changes. */
    tab?: string
    /** Only for users who aren't signed in. */
    forAnon?: boolean
    /** With `forAnon`: a portal must be chosen. */
    platformRequired?: boolean
    /** A sign-in page that shows texts of modules. */
    needsModuleTexts?: boolean
    /** Open to everyone, signed in or not. */
    unguarded?: boolean
    /** The back button doesn't leave the page. */
    DISABLE_BACKBUTTON?: boolean
  }
}

/** Decides from the stores whether a page may open, without waiting for the portal. */
export function coreGuard(to: RouteLocationNormalized): NavigationGuardReturn {
  const { forAnon, platformRequired, module, unguarded } = to.meta
  if (unguarded) return true

  const platform = usePlatformStore()
  const { name: chosen, hardcoredPortalName: fixed } = platform
  // An update of the app has changed the fixed portal: drop the data of the old one.
  if (fixed && chosen && chosen !== fixed) exitPlatform()
  if (platform.takeFixedPortal()) {
    platform.checkPlatform({ host: platform.name }).catch(() => {})
  }
  const hasPortal = platform.baseUrl !== ''
  if (!hasPortal && to.name !== 'platform' && !(forAnon && !platformRequired)) {
    return redirectFrom(to, { name: 'platform' })
  }
  if (hasPortal && to.name === 'platform') return redirectFrom(to, { name: 'login' })

  const auth = useAuthStore()
  if (!auth.isSignedIn) {
    // The portal has refused the token: clear the user's data before the next sign-in.
    if (auth.userId !== '') {
      endSession(forAnon ? to.fullPath : undefined)
      return false
    }
    return forAnon ? true : redirectFrom(to, { name: 'login' })
  }

  startFirstBootLoads()
  if (forAnon) return redirectFrom(to, { name: 'dashboard' })
  if (module && !useModulesStore().getModulesAccessByName(module)) {
    return withState(redirectFrom(to, { name: 'dummy', params: { module } }), {
      to: { fullPath: to.fullPath, module, state: stateOfRefused(to.fullPath) },
    })
  }
  return true
}
