import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'helpful_resources',
  access: false,
  menu: {
    order: 20,
    icon: 'database',
    i18n: 'helpful_resources.module.title',
    url: '/helpful-resources',
  },
})
