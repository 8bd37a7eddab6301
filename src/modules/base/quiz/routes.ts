import type { RouteRecordRaw } from 'vue-router'

export const quizRoutes: RouteRecordRaw[] = [
  { path: '/quiz', name: 'quiz', component: () => import('./pages/QuizPage.vue') },
  { path: '/quiz/:id', name: 'quiz-item', component: () => import('./pages/QuizItemPage.vue') },
  {
    path: '/quiz/:id/passing',
    name: 'quiz-passing',
    meta: { forLinks: () => 'quiz-item' },
    component: () => import('./pages/QuizPassingPage.vue'),
  },
]
