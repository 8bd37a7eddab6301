import { replayStoredRequests } from '@/core/offline/replay'
import { portalHttpClient } from '@/core/portal/http'
import { isAnyRunning } from '@/core/portal/in-flight'
import { toasts } from '@/core/windows/toast'
import { forgetPortalInfo } from '@/core/portal/info'
import { usePlatformStore } from '@/core/portal/platform'
import { forgetTap } from '@/core/push/late-tap'
import { useThemingStore } from '@/core/portal/theming'
import { useLocaleStore } from '@/core/texts/locale'
import { useAuthStore } from './auth'
import { endSession } from './end-session'

/** Ends the session on the portal, then here. When the portal doesn't answer, nothing is cleared. */
export async function backendLogout(): Promise<void> {
  if (!useAuthStore().isSignedIn) throw new Error('Nobody is signed in')
  forgetTap()
  await finishWhatRuns()
  await portalHttpClient.get('/api/v1/logout', { isWrite: true })
  endSession('/login?platformChecked=1')
}

const pause = (time: number) => new Promise((go) => setTimeout(go, time))

/** Closes the offers to undo, so that their changes go out, and gives all writes three seconds to arrive. */
async function finishWhatRuns(): Promise<void> {
  const until = Date.now() + 3000
  for (const toast of toasts.slice()) toast.dismiss()
  await pause(50)
  // What doesn't get away stays on the phone until its person is back.
  await Promise.race([replayStoredRequests().catch(() => {}), pause(3000)])
  while (isAnyRunning() && Date.now() < until) await pause(50)
}

/** Leaves the portal: the next one starts with its own colours and a clean app. */
export function exitPlatform(): void {
  endSession('/platform')
  forgetPortalInfo()
  usePlatformStore().forgetPortal()
  const theming = useThemingStore()
  theming.$reset()
  theming.generateCssVars()
  useLocaleStore().forgetPortal()
}
