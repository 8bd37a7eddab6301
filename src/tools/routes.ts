import type { RouteRecordRaw } from 'vue-router'

const meta = { unguarded: true, layout: 'auth-layout' } as const

/** Screens for developers; the whole folder stays out of release builds. */
export const toolRoutes: RouteRecordRaw[] = import.meta.env.DEV
  ? [
      {
        path: '/kit/:only?',
        alias: '/tools/:only?',
        name: 'kit',
        meta,
        component: () => import('./KitPage.vue'),
      },
      { path: '/icons', name: 'icons', meta, component: () => import('./IconSheet.vue') },
      { path: '/pictures', name: 'pictures', meta, component: () => import('./PictureSheet.vue') },
    ]
  : []
