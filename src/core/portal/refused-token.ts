import { currentPage } from '@/core/router/current'
import { openWithState } from '@/core/router/navigation-state'
import { useAuthStore } from '@/core/session/auth'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

let isAsking = false

/** The portal has answered with 401: ends the session. */
export function refuseToken(token: unknown): void {
  const auth = useAuthStore()
  // Ignore late answers to an older token and to requests without one.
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
