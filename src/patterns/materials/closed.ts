import { itemPage } from '@/core/modules/item-pages'
import { isClosedPage } from '@/core/router/may-open'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'

/**
 * Whether the portal has closed such materials to the user. Plans and quests may contain them all the same.
 * Reactive.
 */
export function isClosed(type: string): boolean {
  const page = itemPage(type, 0)
  return page !== undefined && isClosedPage(page)
}

export const whyClosed = () => t('dummy.views.Dummy.default_message')

export const explainClosed = () =>
  void showNotice({ header: t('dummy.views.Dummy.default_header'), message: whyClosed() })
