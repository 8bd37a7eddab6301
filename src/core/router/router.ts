import { createRouter, type RouteRecordRaw, type RouterHistory } from 'vue-router'
import { GoneCode, LostCode } from '@/core/code-files'
import { useNetworkStore } from '@/core/offline/network'
import { setApiError } from '@/core/portal/api-error'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'
import { setCurrentRouter } from './current'
import { carryExtras } from './extras'
import { holdPageUnderWindows, startAnewWithSession } from './go-back'
import { holdFirstPage } from './for-links'
import { coreGuard } from './guard'
import { buildAnewForOthers } from './page-params'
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
  buildAnewForOthers(router)
  startAnewWithSession(router)
  holdPageUnderWindows(router)
  holdFirstPage(router)
  router.beforeEach(coreGuard)
  // A page starts without the errors of the one before.
  router.beforeResolve(() => setApiError(null))
  // The code of a page may not come over a bad network: the tap has to be made again.
  router.onError((error, to, from) => {
    // The newer app opens the page. Only after a tap: a start that fails would begin again for ever.
    if (error instanceof GoneCode && from.matched.length > 0) {
      return location.assign(router.resolve(to.fullPath).href)
    }
    const isLost = error instanceof LostCode || useNetworkStore().isOffline
    const message = isLost ? 'services.sendQuery.error_message_get' : 'auth.oauth.undefinedError'
    void showToast({ id: message, message: t(message) })
  })
  return router
}
