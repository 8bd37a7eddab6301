import { isOnline } from '@/core/phone/app'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

let isChecking = false

/**
 * Whether there is a network to ask the portal by; without one the page says so. A second press while
 * the phone still thinks about the first gets a no, or both would go out.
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
