import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'study',
  access: false,
  menu: {
    order: 5,
    icon: 'school',
    i18n: 'menu.views.MenuSlide.itemStudy',
    url: '/study',
    activeRoutes: ['study'],
  },
})
