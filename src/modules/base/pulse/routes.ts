import type { RouteRecordRaw } from 'vue-router'

export const pulseRoutes: RouteRecordRaw[] = [
  { path: '/pulse', name: 'pulse', component: () => import('./pages/PulseFeedPage.vue') },
  {
    path: '/pulse/:id([a-z0-9]+)',
    name: 'full-pulse',
    component: () => import('./pages/PulseSinglePage.vue'),
  },
]
