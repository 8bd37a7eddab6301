import { portalHttpClient } from '@/core/portal/http'
import { forgetPortalInfo } from '@/core/portal/info'
import { usePlatformStore } from '@/core/portal/platform'
import { useThemingStore } from '@/core/portal/theming'
import { useLocaleStore } from '@/core/texts/locale'
import { useAuthStore } from './auth'
import { endSession } from './end-session'

/** Ends the session on the portal, then here. When the portal doesn't answer, nothing is cleared. */
export async function backendLogout(): Promise<void> {
  if (!useAuthStore().isSignedIn) throw new Error('Nobody is signed in')
  await portalHttpClient.get('/api/v1/logout')
  endSession()
}

/** Leaves the portal: the next one starts with its own colours and a clean app. */
export function exitPlatform(): void {
  endSession()
  forgetPortalInfo()
  usePlatformStore().forgetPortal()
  const theming = useThemingStore()
  theming.$reset()
  theming.generateCssVars()
  useLocaleStore().forgetPortal()
}
