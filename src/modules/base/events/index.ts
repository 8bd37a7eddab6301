import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'events',
  access: false,
  menu: {
    order: 9,
    icon: 'calendar-text',
    i18n: 'menu.views.MenuSlide.itemEvents',
    url: '/events',
    activeRoutes: ['events', 'full-event'],
  },
  itemPages: { event: '/event/:id' },
})
