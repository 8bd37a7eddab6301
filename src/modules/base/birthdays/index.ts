import { defineAppModule } from '@/core/modules/module'
import { birthdayRoutes } from './routes'

const store = () => import('./store').then((module) => module.useBirthdaysStore)

export default defineAppModule({
  name: 'birthdays',
  access: false,
  stores: { birthdays: store },
  routes: birthdayRoutes,
  rootWindow: () => import('./greeting/BirthdayGreeting.vue'),
  menu: {
    order: 1,
    icon: 'cake-variant',
    i18n: 'birthdays.module.title',
    url: '/birthday',
  },
  interceptor: [
    {
      title: 'Дни рождения / корень',
      example: '/birthday',
      regex: /^\/birthday$/,
      path: '/birthday',
      saveQuery: true,
    },
    {
      title: 'Дни рождения',
      example: '/birthday/congratulation/15',
      regex: /^\/birthday\/(.+)/,
      path: '/birthday/$1',
      saveQuery: true,
    },
  ],
  homeWidgets: { birthday: () => import('./components/QvBirthdaysWidget.vue') },
  onHomeData: async ({ birthday }) => birthday && (await store())().setHome(birthday),
})
