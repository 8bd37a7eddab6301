import type { RouteMeta, RouteRecordRaw } from 'vue-router'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import LoginPage from './pages/LoginPage.vue'

const anonymous: RouteMeta = { forAnon: true, layout: 'auth-layout' }
const withPortal: RouteMeta = { ...anonymous, platformRequired: true }
/** Some portals don't let users recover their password. */
const ifRecoveryAllowed = () => usePlatformStore().passwordRecoveryAccess || { name: 'login' }
const signedIn: RouteMeta = { layout: 'auth-layout' }

/** The pages for signing in and out. */
export const accountRoutes: RouteRecordRaw[] = [
  {
    path: '/platform',
    name: 'platform',
    meta: anonymous,
    component: () => import('./pages/PlatformPage.vue'),
  },
  {
    path: '/login',
    name: 'login',
    meta: withPortal,
    // Imported statically, as it is the first page of many starts.
    component: LoginPage,
  },
  {
    path: '/verification',
    name: 'verification',
    meta: withPortal,
    beforeEnter: () => Boolean(useAuthStore().verification.uuid) || { name: 'login' },
    component: () => import('./pages/VerificationPage.vue'),
  },
  {
    path: '/login-oauth-result',
    name: 'login-oauth-result',
    meta: anonymous,
    component: () => import('./pages/OauthResultPage.vue'),
  },
  {
    path: '/password-recovery-options',
    name: 'password-recovery-options',
    meta: withPortal,
    beforeEnter: [
      ifRecoveryAllowed,
      ({ query }) => Boolean(usePlatformStore().telegram) || { name: 'password-recovery', query },
    ],
    component: () => import('./pages/RecoveryOptionsPage.vue'),
  },
  {
    path: '/password-recovery',
    name: 'password-recovery',
    meta: withPortal,
    beforeEnter: ifRecoveryAllowed,
    component: () => import('./pages/RecoveryPage.vue'),
  },
  {
    path: '/login/password/:id',
    name: 'password-restore',
    props: true,
    meta: { ...withPortal, needsModuleTexts: true },
    beforeEnter: ifRecoveryAllowed,
    component: () => import('./pages/RestorePage.vue'),
  },
  {
    path: '/change-password',
    name: 'change-password',
    meta: signedIn,
    component: () => import('./pages/ChangePasswordPage.vue'),
  },
  {
    path: '/support',
    name: 'support',
    meta: anonymous,
    component: () => import('./pages/SupportPage.vue'),
  },
  {
    path: '/joinquorvane',
    name: 'joinquorvane',
    meta: anonymous,
    component: () => import('./pages/JoinPage.vue'),
  },
  {
    path: '/logout',
    name: 'logout',
    meta: signedIn,
    component: () => import('./pages/LogoutPage.vue'),
  },
]
