import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'birthdays',
  access: false,
  menu: {
    order: 1,
    icon: 'cake-variant',
    i18n: 'birthdays.module.title',
    url: '/birthday',
  },
})
