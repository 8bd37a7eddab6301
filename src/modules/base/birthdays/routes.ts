import type { RouteRecordRaw } from 'vue-router'

export const birthdayRoutes: RouteRecordRaw[] = [
  { path: '/birthday', name: 'birthdays_index', redirect: '/birthday/today' },
  {
    path: '/birthday/:type',
    name: 'birthdays_birthdays_list',
    component: () => import('./pages/BirthdaysList.vue'),
    meta: { tab: 'type' },
  },
  {
    path: '/birthday/user/:userId',
    name: 'birthdays_birthdays_user',
    component: () => import('./pages/BirthdaysUser.vue'),
  },
  {
    path: '/birthday/congratulation/:congratulationId',
    name: 'birthdays_birthdays_congratulation',
    component: () => import('./pages/CongratulationPage.vue'),
  },
]
