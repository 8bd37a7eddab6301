import { trackPage } from '@/core/router/current'
import { t } from '@/core/texts'
import { openWindow } from '@/ui/windows/open-window'
import { showResultAlert } from '@/ui/windows/show-alert'
import type { BirthdayUser } from './birthday'

/** Opens the window for a congratulation. Resolves with true if it was sent. */
export async function congratulate(
  user: BirthdayUser,
  { denyClickOutside = false } = {},
): Promise<boolean> {
  const isOnPage = trackPage()
  const isSent = await openWindow<boolean>(
    () => import('./components/QvBirthdaysCongratulateModal.vue'),
    { user, denyClickOutside },
  )
  if (!isSent) return false
  showResultAlert({
    isOnPage,
    title: t('birthdays.birthdays_user.success_modal.title'),
    content: t('birthdays.birthdays_user.success_modal.description'),
    icon: 'result-congrats',
    ok: false,
  })
  return true
}
