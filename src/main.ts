import '@ionic/core/css/core.css'
import { createApp, type App as VueApp } from 'vue'
import { createWebHistory, type Router } from 'vue-router'
import App from '@/app/App.vue'
import { startActivityPing } from '@/app/activity-ping'
import { startAnalytics } from '@/app/analytics'
import { openAppLinks, keepWindow } from '@/app/app-links'
import { showBeforeAsking } from '@/app/show-before-asking'
import { watchNetwork } from '@/app/watch-network'
import { firstRoutes, lateRoutes } from '@/app/routes'
import { holdForLayout } from '@/app/layouts/layouts'
import { loadModuleTexts, holdForModuleTexts } from '@/app/module-texts'
import { showUncaughtErrors } from '@/app/uncaught-errors'
import { build } from '@/core/build'
import { dropOldDrafts } from '@/core/drafts/drafts'
import { afterFirstRender } from '@/core/first-render'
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

/** To draw the app without a page costs a slow phone a frame, and tells only those something who wait. */
function whenThereIsAPage(app: VueApp, router: Router): Promise<void> {
  return new Promise((go) => {
    router.isReady().then(go, () => go())
    // A phone that is slow to tell of its network holds up the router, and nothing is drawn without it.
    const waitNoLonger = () => {
      if (app.config.globalProperties.$router) go()
      else setTimeout(waitNoLonger, 100)
    }
    setTimeout(waitNoLonger, 800)
  })
}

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
  holdForModuleTexts(router)
  holdForLayout(router)
  const isMounted = whenThereIsAPage(app, router).then(() => void app.mount('#app'))
  showBeforeAsking(Promise.all([router.isReady(), isMounted]))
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
  await isMounted
  void afterFirstRender().then(loadModuleTexts)
  void afterFirstRender().then(defineLateElements)
  void afterFirstRender().then(dropOldDrafts)
  // Last, so that the link or the tap that started the app leads on from its first page.
  openAppLinks()
  void registerPushListeners()
}

// In a frame of somebody's text it would act for the reader: "/logout" signs out.
if (window.parent === window) void start()
