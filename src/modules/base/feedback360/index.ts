import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'feedback360',
  access: false,
  menu: {
    order: 10,
    icon: 'thumb-up',
    i18n: 'feedback360.module.title',
    url: '/feedback360',
  },
})
