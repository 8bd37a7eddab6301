import { setApiError } from '@/core/portal/api-error'
import { currentPage, openAddress } from '@/core/router/current'
import { useSettingsStore } from '@/core/router/settings'
import { useStudyStore } from './store'

/** The menu entry opens the portal's first category. If the page is open already, it is loaded again. */
export function openStudy(): void {
  useStudyStore().activeCategoryId = ''
  if (currentPage().name !== 'study') return openAddress('/study')
  useSettingsStore().reloadRouterView()
  setApiError(null)
}
