import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'notifications',
  access: true,
  stores: {
    notifications: () => import('./store').then((module) => module.useNotificationsStore),
  },
  routes: [
    {
      path: '/notifications',
      name: 'notifications',
      meta: { module: undefined },
      component: () => import('./pages/NotificationsPage.vue'),
    },
  ],
})
