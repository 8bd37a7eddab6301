import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'

export default defineAppModule({
  name: 'study',
  access: false,
  stores: { study: () => import('./store').then((module) => module.useStudyStore) },
  routes: [{ path: '/study', name: 'study', component: () => import('./pages/StudyPage.vue') }],
  menu: {
    order: 5,
    icon: 'school',
    i18n: 'menu.views.MenuSlide.itemStudy',
    url: '/study',
    activeRoutes: ['study'],
    action: () => void import('./open-study').then(({ openStudy }) => openStudy()),
  },
  interceptor: [
    {
      title: 'Страница моё обучение',
      example: '/study',
      regex: /^\/study$/,
      path: '/study',
    },
    {
      title: 'Персональный учебный план',
      example: '/study/personal_study/plan',
      regex: /^\/study\/personal_study\/plans?$/,
      route: { name: 'study', query: { category: 'plan' } },
    },
  ],
  inapi: [{ event: 'study/assigned', action: opensPage('/study') }],
})
