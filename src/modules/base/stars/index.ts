import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'stars',
  access: false,
  menu: {
    order: 20,
    icon: 'star',
    i18n: 'menu.views.MenuSlide.itemStars',
    url: '/stars',
    activeRoutes: ['stars'],
  },
})
