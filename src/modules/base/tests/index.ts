import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { testRoutes } from './routes'

export default defineAppModule({
  name: 'tests',
  access: false,
  stores: { tests: () => import('./store').then((module) => module.useTestsStore) },
  routes: testRoutes,
  menu: {
    order: 4,
    icon: 'checkbox-marked',
    i18n: 'menu.views.MenuSlide.itemTests',
    url: '/tests',
    activeRoutes: ['tests', 'full-test', 'test-result'],
  },
  itemPages: { test: '/test/:id' },
  interceptor: [
    {
      title: 'Тесты / Моё обучение',
      example: '/study/personal_study/test',
      regex: /^\/study\/personal_study\/test$/,
      path: '/tests',
    },
    {
      title: 'Конкретный тест',
      example: '/study/test/nog5218ex913pd48',
      regex: /^\/study\/test\/([0-9A-z]+)$/,
      path: '/test/$1',
    },
    {
      title: 'Результат конкретного теста',
      example: '/study/test/nog5218ex913pd48/result/1777',
      regex: /^\/study\/test\/([0-9A-z]+)\/result\/([0-9A-z]+)/,
      route: { name: 'test-result', params: { testId: 'regex.$1', resultId: 'regex.$2' } },
    },
  ],
  inapi: [{ event: 'tests/published', action: opensPage('/test/:id') }],
  rootWindow: () => import('./windows/AttemptWindows.vue'),
})
