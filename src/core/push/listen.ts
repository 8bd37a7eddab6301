import { watch } from 'vue'
import { useNetworkStore } from '@/core/offline/network'
import { canReceivePushes, forgetPushes, listenToPushes } from '@/core/phone/push'
import { useAuthStore } from '@/core/session/auth'
import { isRestarting } from '@/core/session/restart'
import { askUntilAnswered } from '@/core/session/session-start'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'
import { openLateTaps, noteTap } from './late-tap'
import { usePushStore } from './push'
import { openPush } from './tap'

let hasTold = false

/** Once a run: the phone tries again and again, and fails for the same reason, told in its own English. */
function tellOnce(): void {
  if (hasTold) return
  hasTold = true
  const header = t('base.modals.basic_error.title')
  const message = t('services.push.failed')
  setTimeout(() => void showNotice({ header, message }), 300)
}

/** Before the first page: its guard may end a session, and a tap meant for that person outlives it. */
export function keepLateTaps(): void {
  if (canReceivePushes()) openLateTaps(openPush)
}

/** Phones sign off from pushes with a network only: who left without one gets theirs until it is back. */
function signOffLate(): void {
  const network = useNetworkStore()
  const auth = useAuthStore()
  watch(
    () => !auth.isSignedIn && !network.isOffline,
    (isDue) => isDue && void forgetPushes().catch(() => {}),
    { immediate: true },
  )
}

/** From here on the app hears of its push address and of taps, first of all of one that started it. */
export async function registerPushListeners(): Promise<void> {
  if (!canReceivePushes() || isRestarting()) return
  await listenToPushes({
    // Until the portal knows the address, nothing comes to this phone.
    registered: (token) => void askUntilAnswered(() => usePushStore().updateToken(token)),
    failed: tellOnce,
    tapped: (push) => noteTap(push) && openPush(push),
  })
  signOffLate()
}
