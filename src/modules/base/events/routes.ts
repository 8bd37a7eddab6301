import type { RouteRecordRaw } from 'vue-router'

export const eventsRoutes: RouteRecordRaw[] = [
  { path: '/events', name: 'events', component: () => import('./pages/EventsPage.vue') },
  {
    path: '/event/:id([a-z0-9]+)',
    name: 'full-event',
    component: () => import('./pages/EventPage.vue'),
  },
]
