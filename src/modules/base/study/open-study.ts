import { setApiError } from '@/core/portal/api-error'
import { currentPage, openAddress } from '@/core/router/current'
import { useSettingsStore } from '@/core/router/settings'
import { useStudyStore } from './store'

/** The menu starts with the category that the portal puts first; on the page itself it loads anew. */
export function openStudy(): void {
  useStudyStore().activeCategoryId = ''
  if (currentPage().name !== 'study') return openAddress('/study')
  useSettingsStore().reloadRouterView()
  setApiError(null)
}
