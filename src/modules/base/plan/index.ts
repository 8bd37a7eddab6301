import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'plan',
  access: false,
  menu: {
    order: 5,
    icon: 'book-open-variant',
    i18n: 'menu.views.MenuSlide.itemPlan',
    url: '/plan',
    activeRoutes: ['plan', 'full-plan'],
  },
  itemPages: { plan: '/plan/:id' },
})
