import { createRouter, type RouteRecordRaw, type RouterHistory } from 'vue-router'
import { setApiError } from '@/core/portal/api-error'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { setCurrentRouter } from './current'
import { carryExtras } from './extras'
import { holdPageUnderWindows, startAnewWithSession } from './go-back'
import { coreGuard } from './guard'
import { rememberScroll } from './scroll'

export function createAppRouter(routes: RouteRecordRaw[], history: RouterHistory) {
  const router = createRouter({
    history,
    routes,
    linkActiveClass: 'active',
    linkExactActiveClass: 'prev_active',
    scrollBehavior: rememberScroll,
  })
  setCurrentRouter(router)
  carryExtras(router)
  startAnewWithSession(router)
  holdPageUnderWindows(router)
  router.beforeEach(coreGuard)
  // A page starts without the errors of the one before.
  router.beforeResolve(() => setApiError(null))
  // The code of a page may not come over a bad network: the tap has to be made again.
  router.onError(() => void showToast({ message: t('auth.oauth.undefinedError') }))
  return router
}
