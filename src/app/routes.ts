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
    // Opens the portal's page outside the app. The current page stays; a start begins at home.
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
      // A link may open only PDFs of the portal: foreign ones could deceive by a title in the link, and other
      // addresses of the portal may do something, as signing out.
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

/** Gives the routes their module, by which the guard opens and closes them. */
function pagesOf({ name, routes = [] }: AppModule): RouteRecordRaw[] {
  return routes.map((route) => ({ ...route, meta: { module: name, ...route.meta } }))
}

const isHome = ({ name }: AppModule) => name === 'dashboard'

/** The routes that are always there. Guards may redirect to them. */
export const firstRoutes = (modules: readonly AppModule[]): RouteRecordRaw[] => [
  ...modules.filter(isHome).flatMap(pagesOf),
  ...accountRoutes,
  ...toolRoutes,
  ...appRoutes,
]

export const lateRoutes = (modules: readonly AppModule[]): RouteRecordRaw[][] =>
  modules.filter((module) => !isHome(module)).map(pagesOf)
