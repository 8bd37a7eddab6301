import '@ionic/core/css/core.css'
// The first to listen for taps: it may ignore them.
import '@/core/phone/taps'
import { createApp } from 'vue'
import { createWebHistory, type RouteLocationNormalized, type Router } from 'vue-router'
import App from '@/app/App.vue'
import { startActivityPing } from '@/app/activity-ping'
import { startAnalytics } from '@/app/analytics'
import { openAppLinks, preventLeavingApp } from '@/app/app-links'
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
import { connectPortalClient } from '@/core/portal/connect'
import { detectPortalByHost } from '@/core/portal/detect'
import { usePlatformStore } from '@/core/portal/platform'
import { openTapsAfterSignIn, registerPushListeners } from '@/core/push/listen'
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

/** Waits for the document and its styles: on a bad network this script may run before they have loaded. */
async function documentLoaded(): Promise<void> {
  const eventOf = (target: EventTarget, event: string) =>
    new Promise((resolve) => target.addEventListener(event, resolve, { once: true }))
  if (document.readyState === 'loading') await eventOf(document, 'DOMContentLoaded')
  const styles = document.querySelectorAll('link[data-is-late]')
  await Promise.all(Array.from(styles, (link) => eventOf(link, 'load')))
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
  await documentLoaded()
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
  preventLeavingApp()
  startActivityPing()
  shareWithWebTests()
  usePlatformStore().setHardcoredPortalName(build.portalHost)
  detectPortalByHost(location.host)
  useSettingsStore().setDevelopmentMode(build.developmentMode)
  defineElements()
  openTapsAfterSignIn()
  app.use(router)
  const firstPage = router.isReady().catch(() => {})
  // Mounts with the first page, or after 800 ms without it, so that messages can show.
  await Promise.race([firstPage, new Promise((resolve) => setTimeout(resolve, 800))])
  app.mount('#app')
  void firstPage.then(finishFirstRender)
  void afterFirstRender().then(loadModuleTexts)
  void afterFirstRender().then(defineLateElements)
  void afterFirstRender().then(dropOldDrafts)
  // The link or push that started the app opens after the first page, so that "back" leads there.
  openAppLinks()
  void registerPushListeners()
}

// Not in a frame: a text of the portal could open "/logout" in one and sign the reader out.
if (window.parent === window) void start()
