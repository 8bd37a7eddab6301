import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { isStored, useNetworkStore, type StoredRequest } from './network'

/** Tells the user that a write is sent later, and to leave the app open if the phone has no room for it. */
export function showQueued(request: StoredRequest): void {
  const isKept = isStored(request)
  const reason = useNetworkStore().isOffline ? 'error_message_set' : 'no_answer'
  const message = t(`services.sendQuery.${isKept ? reason : 'unkept'}`)
  void showToast({ id: message, message, duration: isKept ? 2000 : 5000 })
}
