import { saveDrafts } from '@/core/drafts/drafts'
import { notifyModules } from '@/core/modules/registry'
import { canReceivePushes, forgetPushes } from '@/core/phone/push'
import { usePlatformStore } from '@/core/portal/platform'
import { emptyStores, isStoreInUse } from '@/core/store/lifetime'
import { clearPersisted } from '@/core/store/persistence'
import { useAuthStore } from './auth'
import { restartAt } from './restart'

let session = 0

/** Changes with every session: answers to requests of an older one are dropped. */
export function currentSession(): number {
  return session
}

/**
 * Ends the session: at sign-out, when the portal refuses the token, before another portal. The portal's
 * settings, the language, drafts and queued writes stay on the phone. The app reloads at `next`, which ends
 * everything that runs.
 */
export function endSession(next = '/login'): void {
  const hadUser = useAuthStore().userId !== ''
  session += 1
  saveDrafts()
  emptyStores('session')
  clearPersisted(isStoreInUse)
  usePlatformStore().setCustomScripts(null)
  notifyModules('onSessionEnd')
  if (canReceivePushes()) void forgetPushes().catch(() => {})
  if (hadUser) restartAt(next)
}
