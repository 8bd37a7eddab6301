import type { RouteRecordRaw } from 'vue-router'

export const testRoutes: RouteRecordRaw[] = [
  { path: '/tests', name: 'tests', component: () => import('./pages/TestsPage.vue') },
  { path: '/test/:testId', name: 'full-test', component: () => import('./pages/FullTestPage.vue') },
  {
    path: '/test/:testId/pass',
    name: 'test-passing',
    meta: { forLinks: () => 'full-test' },
    component: () => import('./pages/TestPassingPage.vue'),
  },
  {
    path: '/test/:testId/result/:resultId',
    name: 'test-result',
    component: () => import('./pages/TestResultPage.vue'),
  },
]
