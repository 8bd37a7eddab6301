import type { RouteRecordRaw } from 'vue-router'

export const teamRoutes: RouteRecordRaw[] = [
  { path: '/team', name: 'team', component: () => import('./pages/TeamPage.vue') },
  {
    path: '/team/:id([a-z0-9]+)',
    name: 'team-single',
    component: () => import('./pages/DepartmentPage.vue'),
  },
  {
    path: '/team/:teamId([a-z0-9]+)/user/:memberId([a-z0-9]+)',
    name: 'team-member',
    component: () => import('./pages/MemberPage.vue'),
  },
]
