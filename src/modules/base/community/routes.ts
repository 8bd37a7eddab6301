import type { RouteRecordRaw } from 'vue-router'

const community = '/community/:communityId([a-z0-9]+)'
const post = `${community}/:type([a-z]+)/:communityContentId([a-z0-9]+)`

export const communityRoutes: RouteRecordRaw[] = [
  {
    path: '/community',
    name: 'community',
    component: () => import('./pages/CommunitiesPage.vue'),
  },
  {
    path: community,
    name: 'full-community',
    component: () => import('./pages/FullCommunityPage.vue'),
  },
  {
    path: `${community}/new`,
    name: 'new-post',
    component: () => import('./pages/PostNewPage.vue'),
  },
  { path: post, name: 'post-community', component: () => import('./pages/PostCommunityPage.vue') },
  { path: `${post}/edit`, name: 'edit-post', component: () => import('./pages/PostNewPage.vue') },
]
