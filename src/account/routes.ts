import type { RouteMeta, RouteRecordRaw } from 'vue-router'

const anonymous: RouteMeta = { forAnon: true, layout: 'auth-layout' }
const withPortal: RouteMeta = { ...anonymous, platformRequired: true }

/** The pages before and after a session. */
export const accountRoutes: RouteRecordRaw[] = [
  {
    path: '/platform',
    name: 'platform',
    meta: anonymous,
    component: () => import('./pages/PlatformPage.vue'),
  },
  {
    path: '/login',
    name: 'login',
    meta: withPortal,
    component: () => import('./pages/LoginPage.vue'),
  },
  {
    path: '/logout',
    name: 'logout',
    meta: { layout: 'auth-layout' },
    component: () => import('./pages/LogoutPage.vue'),
  },
]
