import { createRouter, type RouteRecordRaw, type RouterHistory } from 'vue-router'
import { reloadForPages } from '@/core/reload'
import { setApiError } from '@/core/portal/api-error'
import { showError } from '@/core/portal/show-error'
import { setCurrentRouter } from './current'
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
  router.onError((error) => showError(error))
  return router
}
