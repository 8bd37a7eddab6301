import type { RouteRecordRaw } from 'vue-router'
import { accountRoutes } from '@/account/routes'
import { openPortalLink } from '@/core/links/portal-link'
import type { AppModule, MenuItem } from '@/core/modules/module'
import { usePlatformStore } from '@/core/portal/platform'
import { toolRoutes } from '@/tools/routes'

declare module 'vue-router' {
  interface RouteMeta {
    /** Tells that the module's page isn't built yet. */
    isToCome?: boolean
  }
}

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
    meta: { layout: 'pdf-layout' },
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
  },
  {
    path: '/statistic/:type([A-Za-z0-9.]+)',
    name: 'statistic-category',
    component: () => import('./statistic/StatisticPage.vue'),
  },
  {
    path: '/:path(.*)*',
    name: 'not-found',
    meta: { layout: 'auth-layout', unguarded: true },
    component: () => import('./pages/NotFoundPage.vue'),
  },
]

/** Not in the menu, but headers and materials lead there. */
const unlisted: Record<string, MenuItem | undefined> = {
  search: { order: 0, icon: 'magnify', i18n: 'common.search_title', url: '/search' },
  task: { order: 0, icon: 'check', i18n: 'common.materialTypes.task', url: '/task' },
}

/**
 * Until a module brings its pages, all that leads to them says so: "/events" and "/event/5". Pages
 * that are there go first.
 */
function notBuilt({ name, menu = unlisted[name], routes = [] }: AppModule): RouteRecordRaw[] {
  if (!menu || menu.action) return []
  const [, word = ''] = menu.url.split('/')
  const ownName = menu.activeRoutes?.[0] ?? name
  return [
    {
      path: `${menu.url}/:rest(.*)*`,
      alias: `/${word.replace(/s$/, '')}/:rest(.*)*`,
      name: routes.some((route) => route.name === ownName) ? `${ownName}-to-come` : ownName,
      meta: { isToCome: true },
      component: () => import('./pages/NotBuiltPage.vue'),
      props: { title: menu.i18n },
    },
  ]
}

/** The portal opens and closes modules, and their pages with them, unless `meta.module` differs. */
function pagesOf(module: AppModule): RouteRecordRaw[] {
  const { name, routes = [], lacksPages = routes.length === 0 } = module
  const pages = lacksPages ? [...routes, ...notBuilt(module)] : routes
  return pages.map((route) => ({ ...route, meta: { module: name, ...route.meta } }))
}

export function allRoutes(modules: readonly AppModule[]): RouteRecordRaw[] {
  return [...modules.flatMap(pagesOf), ...accountRoutes, ...toolRoutes, ...appRoutes]
}
