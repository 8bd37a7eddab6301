import { currentPage } from '@/core/router/current'
import { openWithState } from '@/core/router/navigation-state'
import { useAuthStore } from '@/core/session/auth'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

let isAsking = false

/** An answer 401 ends the session; every other failure is told by whoever asked (`showError`). */
export function refuseToken(token: unknown): void {
  const auth = useAuthStore()
  // A late answer to an older token, or to a call without one, says nothing about the present session.
  if (!auth.token || token !== auth.token) return
  auth.setToken('')
  if (isAsking || currentPage().meta.layout === 'auth-layout') return
  isAsking = true
  void showNotice({
    header: t('services.catchServerErrors.alertAuthToken_header'),
    message: t('services.catchServerErrors.alertAuthToken_message'),
    backdropDismiss: false,
    onOk: () => openWithState('/logout', { allowed: true }),
  }).finally(() => {
    isAsking = false
  })
}
