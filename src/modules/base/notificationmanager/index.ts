import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'notificationmanager',
  access: false,
  menu: {
    order: 20,
    icon: 'settings',
    i18n: 'notificationmanager.module.title',
    url: '/notification-manager',
    activeRoutes: ['notificationmanager'],
  },
})
