import { createRouter, type RouteRecordRaw, type RouterHistory } from 'vue-router'
import { CodeOfflineError } from '@/core/code-files'
import { reloadForPages } from '@/core/reload'
import { setApiError } from '@/core/portal/api-error'
import { showError } from '@/core/portal/show-error'
import { openAddress, setCurrentRouter } from './current'
import { trackNavigationState } from './navigation-state'
import { closeWindowOnBrowserBack, followHistory } from './go-back'
import { redirectFirstPage } from './for-links'
import { coreGuard } from './guard'
import { remountForNewRecord } from './page-params'
import { addLateRoutes } from './late-routes'
import { rememberScroll } from './scroll'

/** `late` holds the routes of each module that are added on demand. */
export function createAppRouter(
  routes: RouteRecordRaw[],
  history: RouterHistory,
  late: RouteRecordRaw[][] = [],
) {
  const router = createRouter({
    history,
    routes,
    linkActiveClass: 'active',
    linkExactActiveClass: 'prev_active',
    scrollBehavior: rememberScroll,
  })
  addLateRoutes(router, late)
  setCurrentRouter(router)
  trackNavigationState(router)
  remountForNewRecord(router)
  followHistory(router)
  closeWindowOnBrowserBack(router)
  redirectFirstPage(router)
  router.beforeEach(coreGuard)
  router.beforeResolve(() => setApiError(null))
  reloadForPages(router)
  // The page's code didn't load.
  router.onError((error, to) => {
    showError(error)
    // Just after the start there is no other page to stay on.
    const isBlank = router.currentRoute.value.matched.length === 0
    if (isBlank && error instanceof CodeOfflineError)
      setTimeout(openAddress, 3000, to.fullPath, { replace: true })
  })
  return router
}
