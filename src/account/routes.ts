import type { RouteMeta, RouteRecordRaw } from 'vue-router'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import LoginPage from './pages/LoginPage.vue'

const anonymous: RouteMeta = { forAnon: true, layout: 'auth-layout' }
const withPortal: RouteMeta = { ...anonymous, platformRequired: true }
/** Some companies hand out the passwords themselves. */
const whereAllowed = () => usePlatformStore().passwordRecoveryAccess || { name: 'login' }
const signedIn: RouteMeta = { layout: 'auth-layout' }

/** The pages before and after a session. */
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
    // It comes with the app itself, which would else ask for it only once it runs.
    component: LoginPage,
  },
  {
    path: '/verification',
    name: 'verification',
    meta: withPortal,
    // Without a sign-in that waits for it there is nothing to do with a code.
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
      whereAllowed,
      ({ query }) => Boolean(usePlatformStore().telegram) || { name: 'password-recovery', query },
    ],
    component: () => import('./pages/RecoveryOptionsPage.vue'),
  },
  {
    path: '/password-recovery',
    name: 'password-recovery',
    meta: withPortal,
    beforeEnter: whereAllowed,
    component: () => import('./pages/RecoveryPage.vue'),
  },
  {
    path: '/login/password/:id',
    name: 'password-restore',
    props: true,
    meta: { ...withPortal, needsModuleTexts: true },
    beforeEnter: whereAllowed,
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
