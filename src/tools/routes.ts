import type { RouteRecordRaw } from 'vue-router'

/** Open without signing in. */
const open = { unguarded: true, layout: 'auth-layout' } as const

/** Pages for developers, which release builds don't contain. */
export const toolRoutes: RouteRecordRaw[] =
  import.meta.env.VITE_DEVELOPMENT_MODE === 'true'
    ? [
        {
          path: '/kit/:only?',
          name: 'kit',
          meta: open,
          component: () => import('./KitPage.vue'),
        },
        { path: '/icons', name: 'icons', meta: open, component: () => import('./IconSheet.vue') },
        {
          path: '/pictures',
          name: 'pictures',
          meta: open,
          component: () => import('./PictureSheet.vue'),
        },
        { path: '/tools', name: 'tools', component: () => import('./pages/ToolsPage.vue') },
        { path: '/tools/ui', name: 'tools-ui', component: () => import('./pages/UiPage.vue') },
        {
          path: '/tools/ui/:component',
          name: 'tools-ui-component',
          component: () => import('./pages/UiComponentPage.vue'),
        },
        {
          path: '/tools/modules',
          name: 'modulesManagment',
          component: () => import('./pages/ModulesPage.vue'),
        },
        {
          path: '/tools/links',
          name: 'contentLinksInterceptor',
          component: () => import('./pages/LinksPage.vue'),
        },
        {
          path: '/tools/push-check',
          name: 'checkInApi',
          component: () => import('./pages/PushCheckPage.vue'),
        },
        {
          path: '/tools/push',
          name: 'pushSender',
          component: () => import('./pages/PushSenderPage.vue'),
        },
        {
          path: '/tools/dates',
          name: 'dateChecker',
          component: () => import('./pages/DatesPage.vue'),
        },
        {
          path: '/tools/tilda',
          name: 'openTildaById',
          component: () => import('./pages/TildaOpenerPage.vue'),
        },
      ]
    : []
