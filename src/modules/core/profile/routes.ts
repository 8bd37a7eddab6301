import type { NavigationGuardReturn, RouteLocationNormalized, RouteRecordRaw } from 'vue-router'
import { useAuthStore } from '@/core/session/auth'
import type { UserBadge } from '@/core/session/user-record'

declare module '@/core/router/navigation-state' {
  interface NavigationState {
    /** The badges of the person whose page was left. */
    badges?: readonly UserBadge[]
  }
}

/** Redirects the user's own id to the page of their own, which has more functions. */
export const ownPageFirst =
  (name: string) =>
  ({ params, query }: RouteLocationNormalized): NavigationGuardReturn =>
    String(params.id) !== String(useAuthStore().userId) || { name, query }

const user = '/profile/user/:id([a-z0-9]+)'

export const profileRoutes: RouteRecordRaw[] = [
  {
    path: '/profile/me',
    name: 'profile-me',
    component: () => import('./pages/ProfileMePage.vue'),
  },
  {
    path: '/profile/me/posts',
    name: 'profile-me-posts',
    component: () => import('./pages/UserPostsPage.vue'),
  },
  {
    path: user,
    name: 'profile-user',
    beforeEnter: ownPageFirst('profile-me'),
    component: () => import('./pages/ProfileUserPage.vue'),
  },
  {
    path: `${user}/posts`,
    name: 'profile-user-posts',
    beforeEnter: ownPageFirst('profile-me-posts'),
    component: () => import('./pages/UserPostsPage.vue'),
  },
  {
    path: `${user}/about`,
    name: 'about-user',
    beforeEnter: ownPageFirst('about'),
    component: () => import('./pages/AboutPage.vue'),
  },
  { path: '/about', name: 'about', component: () => import('./pages/AboutPage.vue') },
  { path: '/badges', name: 'badges', component: () => import('./pages/BadgesPage.vue') },
  { path: '/account', name: 'account', component: () => import('./pages/AccountPage.vue') },
  {
    path: '/tech-support',
    name: 'tech-support',
    component: () => import('./pages/TechSupportPage.vue'),
  },
]
