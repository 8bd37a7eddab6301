import { isOnline } from '@/core/phone/app'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

let isChecking = false

/**
 * Checks the network and shows a notice if there is none. Returns false for a second call at the same time,
 * so that a double tap sends one request.
 */
export async function checkConnection(page: 'Platform' | 'Login' | 'PasswordRecovery') {
  if (isChecking) return false
  isChecking = true
  const hasNetwork = await isOnline().finally(() => (isChecking = false))
  if (hasNetwork) return true
  const text = `auth.views.${page}.error_no_internet_connection_alert`
  void showNotice({ header: t(`${text}_header`), message: t(`${text}_message`) })
  return false
}
