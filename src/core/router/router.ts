import { createRouter, type RouteRecordRaw, type RouterHistory } from 'vue-router'
import { reloadForPages } from '@/core/reload'
import { setApiError } from '@/core/portal/api-error'
import { showError } from '@/core/portal/show-error'
import { setCurrentRouter } from './current'
import { trackNavigationState } from './navigation-state'
import { closeWindowOnBrowserBack, clearBackAfterSignIn } from './go-back'
import { redirectFirstPage } from './for-links'
import { coreGuard } from './guard'
import { remountForNewRecord } from './page-params'
import { addLateRoutes } from './late-routes'
import { rememberScroll } from './scroll'

/** `late` are the routes of each module that needn't be known at once. */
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
  clearBackAfterSignIn(router)
  closeWindowOnBrowserBack(router)
  redirectFirstPage(router)
  router.beforeEach(coreGuard)
  // A page starts without the errors of the one before.
  router.beforeResolve(() => setApiError(null))
  reloadForPages(router)
  // The code of a page may not come over a bad network: the tap has to be made again.
  router.onError((error) => showError(error))
  return router
}
