import { watch } from 'vue'
import { useNetworkStore } from '@/core/offline/network'
import { canReceivePushes, forgetPushes, listenToPushes } from '@/core/phone/push'
import { useAuthStore } from '@/core/session/auth'
import { isFirstTime, isRestarting } from '@/core/session/restart'
import { loadUntilAnswered } from '@/core/session/session-start'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'
import { openSavedTap, saveTap } from './saved-tap'
import { usePushStore } from './push'
import { openPush } from './tap'

/** Shows once that push notifications don't work: the phone tries again and again. */
function showFailureOnce(): void {
  if (!isFirstTime('told that pushes fail')) return
  const header = t('base.modals.basic_error.title')
  const message = t('services.push.failed')
  setTimeout(() => void showNotice({ header, message }), 300)
}

/** Call it before the first page, whose guard may end an expired session. */
export function openTapsAfterSignIn(): void {
  if (canReceivePushes()) openSavedTap(openPush)
}

/** After a sign-out without a network: unregisters the phone once there is one. */
function unregisterLate(): void {
  const network = useNetworkStore()
  const auth = useAuthStore()
  watch(
    () => !auth.isSignedIn && !network.isOffline,
    (isDue) => isDue && void forgetPushes().catch(() => {}),
    { immediate: true },
  )
}

/** Starts to handle taps, also the one that started the app, and registers the phone on the portal. */
export async function registerPushListeners(): Promise<void> {
  if (!canReceivePushes() || isRestarting()) return
  await listenToPushes({
    // Without it no push reaches this phone, so it is repeated until the portal has answered.
    registered: (token) => void loadUntilAnswered(() => usePushStore().updateToken(token)),
    failed: showFailureOnce,
    tapped: (push) => saveTap(push) && openPush(push),
  })
  unregisterLate()
}
