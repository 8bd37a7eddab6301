import { tellModules } from '@/core/modules/registry'
import { canReceivePushes, forgetPushes } from '@/core/phone/push'
import { usePlatformStore } from '@/core/portal/platform'
import { emptyStores, isAlive } from '@/core/store/lifetime'
import { forgetKept } from '@/core/store/persistence'

let session = 0

/** Answers to the requests of an older session are dropped. */
export function currentSession(): number {
  return session
}

/**
 * The one end of every session: signing out, a token that the portal no longer takes, another
 * portal. Nothing of the person stays on the phone; portal, colours, language and the writes that
 * still wait for the network do.
 */
export function endSession(): void {
  session += 1
  emptyStores('session')
  forgetKept(isAlive)
  usePlatformStore().setCustomScripts(null)
  tellModules('onSessionEnd')
  if (canReceivePushes()) void forgetPushes().catch(() => {})
}
