import { saveDrafts } from '@/core/drafts/drafts'
import { notifyModules } from '@/core/modules/registry'
import { canReceivePushes, forgetPushes } from '@/core/phone/push'
import { usePlatformStore } from '@/core/portal/platform'
import { emptyStores, isAlive } from '@/core/store/lifetime'
import { clearPersisted } from '@/core/store/persistence'
import { useAuthStore } from './auth'
import { restartAt } from './restart'

let session = 0

/** Answers to the requests of an older session are dropped. */
export function currentSession(): number {
  return session
}

/**
 * The one end of every session: signing out, a token that the portal no longer takes, another
 * portal. Portal, colours and language stay on the phone, and what the person has written and the
 * portal doesn't have yet, for when they are back. Whatever they had begun ends with a new start of the
 * app, at `next`.
 */
export function endSession(next = '/login'): void {
  const wasSomebody = useAuthStore().userId !== ''
  session += 1
  saveDrafts()
  emptyStores('session')
  clearPersisted(isAlive)
  usePlatformStore().setCustomScripts(null)
  notifyModules('onSessionEnd')
  if (canReceivePushes()) void forgetPushes().catch(() => {})
  if (wasSomebody) restartAt(next)
}
