import '@ionic/core/css/core.css'
import { createApp } from 'vue'
import { createWebHistory, type RouteLocationNormalized, type Router } from 'vue-router'
import App from '@/app/App.vue'
import { startActivityPing } from '@/app/activity-ping'
import { startAnalytics } from '@/app/analytics'
import { openAppLinks, keepWindow } from '@/app/app-links'
import { watchNetwork } from '@/app/watch-network'
import { firstRoutes, lateRoutes } from '@/app/routes'
import { layoutOf } from '@/app/layouts/layouts'
import { loadModuleTexts, loadPageTexts } from '@/app/module-texts'
import { showUncaughtErrors } from '@/app/uncaught-errors'
import { build } from '@/core/build'
import { dropOldDrafts } from '@/core/drafts/drafts'
import { afterFirstRender, expectFirstRender, finishFirstRender } from '@/core/first-render'
import { preloadComponent } from '@/core/lazy-component'
import { trackFocus } from '@/core/lost-focus'
import { setAppModules } from '@/core/modules/registry'
import { watchKeyboard } from '@/core/phone/keyboard'
import { ignoreSecondTaps } from '@/core/phone/second-tap'
import { connectPortalClient } from '@/core/portal/connect'
import { detectPortalByHost } from '@/core/portal/detect'
import { usePlatformStore } from '@/core/portal/platform'
import { keepLateTaps, registerPushListeners } from '@/core/push/listen'
import { createAppRouter } from '@/core/router/router'
import { useSettingsStore } from '@/core/router/settings'
import { provideStores } from '@/core/store/actions'
import { pinia } from '@/core/store/pinia'
import { useAuthStore } from '@/core/session/auth'
import { shareWithWebTests } from '@/core/session/share-with-tests'
import { watchLanguage } from '@/core/session/language'
import { restoreLanguage } from '@/core/texts/locale'
import { modules } from '@/modules'
import { defineElements, defineLateElements } from '@/ui/elements'
import '@/ui/tokens.css'
import '@/ui/base.css'

/** The page's head asks for the app at once; on a bad network its body or the styles may come later. */
async function pageIsRead(): Promise<void> {
  const comes = (target: EventTarget, event: string) =>
    new Promise((go) => target.addEventListener(event, go, { once: true }))
  if (document.readyState === 'loading') await comes(document, 'DOMContentLoaded')
  const styles = document.querySelectorAll('link[data-is-late]')
  await Promise.all(Array.from(styles, (link) => comes(link, 'load')))
}

/** Loads more for a page at the same time as its code. The page waits for both. */
function loadWithPage(
  router: Router,
  load: (page: RouteLocationNormalized) => Promise<unknown>,
): void {
  router.beforeEach((to) => void load(to).catch(() => {}))
  router.beforeResolve(async (to) => void (await load(to)))
}

/**
 * Home is drawn from what the phone has stored, and the sign-in page needs no data. Requests to the portal
 * would hold them up on a slow phone.
 */
const isDrawnWithoutPortal = () =>
  location.pathname === '/' || (location.pathname === '/login' && !useAuthStore().isSignedIn)

async function start() {
  await pageIsRead()
  const app = createApp(App).use(pinia)
  showUncaughtErrors(app)
  setAppModules(modules)
  provideStores({
    votes: () => import('@/patterns/likes/store').then((file) => file.useVotesStore),
  })
  connectPortalClient()
  await restoreLanguage()
  const router = createAppRouter(firstRoutes(modules), createWebHistory(), lateRoutes(modules))
  loadWithPage(router, loadPageTexts)
  loadWithPage(router, (page) => preloadComponent(layoutOf(page)))
  expectFirstRender(isDrawnWithoutPortal())
  startAnalytics(router)
  await watchNetwork()
  watchLanguage()
  watchKeyboard()
  trackFocus()
  keepWindow()
  ignoreSecondTaps()
  startActivityPing()
  shareWithWebTests()
  usePlatformStore().setHardcoredPortalName(build.portalHost)
  detectPortalByHost(location.host)
  useSettingsStore().setDevelopmentMode(build.developmentMode)
  defineElements()
  keepLateTaps()
  app.use(router)
  const firstPage = router.isReady().catch(() => {})
  // Mounting without a page would cost a slow phone a frame. After 800 ms messages have to show, though.
  await Promise.race([firstPage, new Promise((go) => setTimeout(go, 800))])
  app.mount('#app')
  void firstPage.then(finishFirstRender)
  void afterFirstRender().then(loadModuleTexts)
  void afterFirstRender().then(defineLateElements)
  void afterFirstRender().then(dropOldDrafts)
  // Last, so that the link or the tap that started the app leads on from its first page.
  openAppLinks()
  void registerPushListeners()
}

// In a frame of somebody's text it would act for the reader: "/logout" signs out.
if (window.parent === window) void start()
