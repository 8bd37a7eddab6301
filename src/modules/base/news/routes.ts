import type { RouteRecordRaw } from 'vue-router'

export const newsRoutes: RouteRecordRaw[] = [
  { path: '/news', name: 'news', redirect: '/news/category/0' },
  {
    path: '/news/category/:id([a-z0-9]+)',
    name: 'news-category',
    component: () => import('./pages/NewsPage.vue'),
    meta: { tab: 'id' },
  },
  {
    path: '/news/:id([a-z0-9]+)',
    name: 'full-news',
    component: () => import('./pages/FullNewsPage.vue'),
  },
]
