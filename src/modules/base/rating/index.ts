import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'rating',
  access: false,
  homeTiles: { rating: () => import('./components/QvMiniWidgetRating.vue') },
  menu: {
    order: 8,
    icon: 'trophy-award',
    i18n: 'menu.views.MenuSlide.itemRating',
    url: '/rating',
    activeRoutes: ['rating', 'rating-category'],
  },
})
