import { isOnline } from '@/core/phone/app'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

/** Whether there is a network to ask the portal by; without one the page says so. */
export async function checkConnection(page: 'Platform' | 'Login' | 'PasswordRecovery') {
  if (await isOnline()) return true
  const text = `auth.views.${page}.error_no_internet_connection_alert`
  void showNotice({ header: t(`${text}_header`), message: t(`${text}_message`) })
  return false
}
