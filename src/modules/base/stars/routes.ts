import type { RouteRecordRaw } from 'vue-router'

export const starsRoutes: RouteRecordRaw[] = [
  { path: '/stars', name: 'stars', component: () => import('./pages/Stars.vue') },
  {
    path: '/stars/user/:id(\\d+)',
    name: 'FullStar',
    component: () => import('./pages/FullStar.vue'),
  },
  { path: '/stars/results', name: 'results', component: () => import('./pages/Results.vue') },
]
