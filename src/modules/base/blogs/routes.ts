import type { RouteRecordRaw } from 'vue-router'

export const blogRoutes: RouteRecordRaw[] = [
  { path: '/blogs', name: 'blogs-list', component: () => import('./pages/BlogsListPage.vue') },
  {
    path: '/blogs/user/:id([0-9]+)',
    name: 'blogs-user-list',
    component: () => import('./pages/AuthorBlogsPage.vue'),
  },
  {
    path: '/blogs/:id([0-9]+)',
    name: 'blogs-item',
    component: () => import('./pages/BlogsItemPage.vue'),
  },
  {
    path: '/blogs/edit/:id([0-9]+)?',
    name: 'blogs-edit',
    component: () => import('./pages/BlogsEditPage.vue'),
  },
]
