import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'pulse',
  access: false,
  menu: {
    order: 10,
    icon: 'pulse',
    i18n: 'menu.views.MenuSlide.itemPulse',
    url: '/pulse',
    activeRoutes: ['pulse', 'full-pulse'],
  },
  itemPages: { pulse: '/pulse/:id' },
})
