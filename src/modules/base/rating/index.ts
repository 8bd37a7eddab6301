import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'rating',
  access: false,
  menu: {
    order: 8,
    icon: 'trophy-award',
    i18n: 'menu.views.MenuSlide.itemRating',
    url: '/rating',
    activeRoutes: ['rating', 'rating-category'],
  },
})
