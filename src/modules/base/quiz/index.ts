import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { quizRoutes } from './routes'

export default defineAppModule({
  name: 'quiz',
  access: false,
  stores: { quiz: () => import('./store').then((module) => module.useQuizStore) },
  routes: quizRoutes,
  menu: {
    order: 21,
    icon: 'poll',
    i18n: 'menu.views.MenuSlide.itemQuiz',
    url: '/quiz',
    activeRoutes: ['quiz'],
  },
  itemPages: { quiz: '/quiz/:id' },
  interceptor: [
    {
      title: 'Страница опросов',
      example: '/surveys',
      regex: /^\/(quiz|surveys)$/,
      path: '/quiz',
    },
    {
      title: 'Страница опроса',
      example: '/surveys/215',
      regex: /^\/(quiz|surveys)\/([0-9A-z]+)$/,
      path: '/quiz/$2',
    },
  ],
  inapi: [
    { event: 'quiz/published', action: opensPage('/quiz/:id') },
    { event: 'quiz/expiring', action: opensPage('/quiz/:id') },
    { event: 'quiz/lesson_reminder_notification', action: opensPage('/lesson/:id') },
  ],
  sharedComponents: {
    // Lessons and tasks have reviews even if the module of surveys is closed.
    'review-block': { load: () => import('./review/QvQuizMaterialReview.vue'), evenIfClosed: true },
  },
})
