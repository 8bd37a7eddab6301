import type { RouteRecordRaw } from 'vue-router'
import { accountRoutes } from '@/account/routes'
import { isOnPortal, openPortalLink } from '@/core/links/portal-link'
import type { AppModule } from '@/core/modules/module'
import { usePlatformStore } from '@/core/portal/platform'
import { toolRoutes } from '@/tools/routes'

const appRoutes: RouteRecordRaw[] = [
  {
    // Module keys may hold an underscore and capitals: helpful_resources, dayQuestion.
    path: '/dummy/:module([\\w]+)',
    name: 'dummy',
    component: () => import('./pages/DummyPage.vue'),
  },
  {
    path: '/admin',
    name: 'admin',
    meta: { forLinks: () => 'dashboard' },
    component: { render: () => null },
    // The portal's own page opens over the app, which stays where it is or starts at home.
    beforeEnter: (_to, from) => {
      openPortalLink(`${usePlatformStore().baseUrl}/admin`, true)
      return from.matched.length === 0 && '/'
    },
  },
  {
    path: '/pdf-viewer',
    name: 'pdf-viewer',
    meta: {
      layout: 'pdf-layout',
      // Under a title of its writer's choice a link shows no document but the portal's. What is no
      // document may be a call that acts for the reader: signing out is one.
      forLinks: ({ query }) =>
        isOnPortal(String(query.file)) && /^[^?#]*\.pdf([?#]|$)/i.test(String(query.file))
          ? undefined
          : 'dashboard',
    },
    component: () => import('@/ui/files/pdf/QvPdfViewer.vue'),
  },
  {
    path: '/settings',
    name: 'settings',
    component: () => import('./pages/SettingsPage.vue'),
  },
  {
    path: '/statistic',
    name: 'statistic',
    component: () => import('./statistic/StatisticPage.vue'),
    meta: { tab: 'type' },
  },
  {
    path: '/statistic/:type([A-Za-z0-9.]+)',
    name: 'statistic-category',
    component: () => import('./statistic/StatisticPage.vue'),
    meta: { tab: 'type' },
  },
  {
    path: '/:path(.*)*',
    name: 'not-found',
    meta: { layout: 'auth-layout', unguarded: true },
    component: () => import('./pages/NotFoundPage.vue'),
  },
]

/** The portal opens and closes modules, and their pages with them, unless `meta.module` differs. */
function pagesOf({ name, routes = [] }: AppModule): RouteRecordRaw[] {
  return routes.map((route) => ({ ...route, meta: { module: name, ...route.meta } }))
}

const isHome = ({ name }: AppModule) => name === 'dashboard'

/** What the app may lead to by itself, whatever module asks for it. */
export const firstRoutes = (modules: readonly AppModule[]): RouteRecordRaw[] => [
  ...modules.filter(isHome).flatMap(pagesOf),
  ...accountRoutes,
  ...toolRoutes,
  ...appRoutes,
]

export const lateRoutes = (modules: readonly AppModule[]): RouteRecordRaw[][] =>
  modules.filter((module) => !isHome(module)).map(pagesOf)
