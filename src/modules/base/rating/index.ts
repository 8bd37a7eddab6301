import type { RouteLocationNormalized } from 'vue-router'
import { defineAppModule } from '@/core/modules/module'
import { redirectFrom } from '@/core/router/redirect'

/** Opens the first category if it is known; otherwise the page loads the categories. */
async function redirectToFirst(to: RouteLocationNormalized) {
  const { useRatingStore } = await import('./store')
  const [first] = useRatingStore().categories
  return first ? redirectFrom(to, { name: 'rating-category', params: { id: first.id } }) : true
}

export default defineAppModule({
  name: 'rating',
  access: false,
  stores: { rating: () => import('./store').then((module) => module.useRatingStore) },
  routes: [
    {
      path: '/rating',
      name: 'rating',
      component: () => import('./pages/RatingPage.vue'),
      meta: { tab: 'id' },
      beforeEnter: redirectToFirst,
    },
    {
      path: '/rating/:id([a-z0-9.]+)',
      name: 'rating-category',
      component: () => import('./pages/RatingPage.vue'),
      meta: { tab: 'id' },
    },
  ],
  homeTiles: { rating: () => import('./components/QvMiniWidgetRating.vue') },
  menu: {
    order: 8,
    icon: 'trophy-award',
    i18n: 'menu.views.MenuSlide.itemRating',
    url: '/rating',
    activeRoutes: ['rating', 'rating-category'],
  },
  interceptor: [
    { title: 'Страница рейтинга', example: '/rate', regex: /^\/rate$/, path: '/rating' },
    {
      title: 'Страница рейтинга => категория',
      example: '/rate/property/score',
      regex: /^\/rate\/property\/([0-9A-z]+)$/,
      path: '/rating/$1',
    },
    {
      title: 'Страница рейтинга => категория',
      example: '/rate/property/score/page/2',
      regex: /^\/rate\/property\/([0-9A-z]+)\/.+/,
      path: '/rating/$1',
    },
    {
      title: 'Страница рейтинга => indicator',
      example: '/rate/property/indicator.26',
      regex: /^\/rate\/property\/indicator\.([0-9A-z]+)$/,
      path: '/rating/indicator.$1',
    },
  ],
})
