import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'birthdays',
  access: false,
  rootWindow: () => import('./greeting/BirthdayGreeting.vue'),
  menu: {
    order: 1,
    icon: 'cake-variant',
    i18n: 'birthdays.module.title',
    url: '/birthday',
  },
})
