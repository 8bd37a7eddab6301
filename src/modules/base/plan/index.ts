import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { planRoutes } from './routes'

export default defineAppModule({
  name: 'plan',
  access: false,
  stores: { plan: () => import('./store').then((module) => module.usePlanStore) },
  routes: planRoutes,
  menu: {
    order: 5,
    icon: 'book-open-variant',
    i18n: 'menu.views.MenuSlide.itemPlan',
    url: '/plan',
    activeRoutes: ['plan', 'full-plan'],
  },
  itemPages: { plan: '/plan/:id' },
  interceptor: [
    {
      title: 'Все учебные планы',
      example: '/study/plan',
      regex: /^\/study\/plans?$/,
      path: '/plan',
    },
    {
      title: 'Конкретный учебный план',
      example: '/study/plans/plan/216',
      regex: /^\/study\/plans?\/plan\/([0-9A-z]+)$/,
      path: '/plan/$1',
    },
  ],
  inapi: [{ event: 'plan/assigned', action: opensPage('/plan/:id') }],
  // Quests use it, too, even if the portal has no study plans.
  sharedComponents: {
    'rewards-button': {
      load: () => import('./rewards/QvButtonRewardsDescription.vue'),
      evenIfClosed: true,
    },
  },
})
