import type { RouteRecordRaw } from 'vue-router'

export const planRoutes: RouteRecordRaw[] = [
  { path: '/plan', name: 'plan', component: () => import('./pages/PlansPage.vue') },
  {
    path: '/plan/:id([a-z0-9]+)',
    name: 'full-plan',
    component: () => import('./pages/FullPlanPage.vue'),
  },
]
