import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'plans',
  access: false,
  menu: {
    order: 20,
    icon: 'target',
    i18n: 'plans.module.title',
    url: '/plans',
  },
})
