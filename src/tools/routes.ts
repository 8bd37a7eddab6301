import type { RouteRecordRaw } from 'vue-router'

/** Screens for developers; the whole folder stays out of release builds. */
export const toolRoutes: RouteRecordRaw[] = import.meta.env.DEV
  ? [
      {
        path: '/kit/:only?',
        name: 'kit',
        meta: { unguarded: true, layout: 'auth-layout' },
        component: () => import('./KitPage.vue'),
      },
    ]
  : []
