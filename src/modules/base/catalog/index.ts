import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'catalog',
  access: false,
  menu: {
    order: 20,
    icon: 'shopping',
    i18n: 'catalog.module.title',
    url: '/catalog',
  },
})
