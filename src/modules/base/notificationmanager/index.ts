import { defineAppModule } from '@/core/modules/module'

const title = 'Управление уведомлениями'
const address = '/notification-manager'

export default defineAppModule({
  name: 'notificationmanager',
  access: false,
  stores: {
    notificationmanager: () =>
      import('./store').then((module) => module.useNotificationManagerStore),
  },
  routes: [
    {
      path: address,
      name: 'notificationmanager',
      component: () => import('./pages/NotificationManager.vue'),
    },
  ],
  menu: {
    order: 20,
    icon: 'settings',
    i18n: 'notificationmanager.module.title',
    url: address,
    activeRoutes: ['notificationmanager'],
  },
  interceptor: [
    {
      title,
      example: address,
      regex: /^\/(notification-manager|notification_manager)$/,
      path: address,
    },
    // The portal has a page for each group, the app one for all.
    {
      title,
      example: '/notification_manager/study',
      regex: /^\/(notification-manager|notification_manager)\/(.+)/,
      path: address,
    },
  ],
})
