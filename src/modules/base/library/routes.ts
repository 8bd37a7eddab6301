import type { RouteRecordRaw } from 'vue-router'

export const libraryRoutes: RouteRecordRaw[] = [
  { path: '/library', name: 'library', redirect: '/library/category/0' },
  {
    path: '/library/category/:id([a-z0-9]+)',
    name: 'library-category',
    component: () => import('./pages/LibraryPage.vue'),
    meta: { tab: 'id' },
  },
  {
    path: '/library/folder/:id([a-z0-9]+)',
    name: 'library-folder',
    component: () => import('./pages/FolderPage.vue'),
  },
  {
    path: '/library/page/:id([a-z0-9]+)',
    name: 'library-page',
    component: () => import('./pages/ArticlePage.vue'),
  },
]
