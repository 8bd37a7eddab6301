import { replayStoredRequests } from '@/core/offline/replay'
import { portalHttpClient } from '@/core/portal/http'
import { isAnyRunning } from '@/core/portal/in-flight'
import { modalsStack } from '@/core/windows/stack'
import { toasts } from '@/core/windows/toast'
import { forgetPortalInfo } from '@/core/portal/info'
import { usePlatformStore } from '@/core/portal/platform'
import { clearTap } from '@/core/push/saved-tap'
import { useThemingStore } from '@/core/portal/theming'
import { useLocaleStore } from '@/core/texts/locale'
import { useAuthStore } from './auth'
import { endSession } from './end-session'

/** Ends the session on the portal, then here. Without an answer the user stays signed in. */
export async function backendLogout(): Promise<void> {
  if (!useAuthStore().isSignedIn) throw new Error('No user is signed in')
  clearTap()
  await finishWrites()
  // A refusal doesn't keep the user signed in.
  await portalHttpClient.get('/api/v1/logout', { isWrite: true, result: 'unchecked' })
  useAuthStore().setToken('')
  // The reload would close the notice or toast of what the portal has refused just now.
  while (isOpen('notice') || toasts.length > 0) await pause(50)
  endSession('/login?platformChecked=1')
}

const pause = (time: number) => new Promise((resolve) => setTimeout(resolve, time))

/** Dismisses toasts with "undo", which sends their changes, and waits for all writes. */
async function finishWrites(): Promise<void> {
  for (const toast of toasts.slice()) toast.dismiss()
  await pause(50)
  await writesDone()
  // A question about a write, which is sent after the answer.
  while (isOpen('alert')) {
    while (isOpen('alert')) await pause(50)
    await writesDone()
  }
}

const isOpen = (kind: 'notice' | 'alert') => modalsStack.some(({ id }) => id.startsWith(kind))

/** Waits up to three seconds. Queued writes that aren't sent by then stay on the phone until the next sign-in. */
async function writesDone(): Promise<void> {
  const until = Date.now() + 3000
  await Promise.race([replayStoredRequests().catch(() => {}), pause(3000)])
  while (isAnyRunning() && Date.now() < until) await pause(50)
}

/** Leaves the portal and deletes its settings. */
export function exitPlatform(): void {
  endSession('/platform')
  forgetPortalInfo()
  usePlatformStore().forgetPortal()
  const theming = useThemingStore()
  theming.$reset()
  theming.generateCssVars()
  useLocaleStore().forgetPortal()
}
