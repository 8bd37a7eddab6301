import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'helpful_resources',
  access: false,
  stores: {
    helpful_resources: () => import('./store').then((module) => module.useHelpfulResourcesStore),
  },
  routes: [
    {
      // Links to a single resource open the list.
      path: '/helpful-resources/:resource(.*)?',
      name: 'helpful-resources-list',
      component: () => import('./pages/HelpfulResources.vue'),
    },
  ],
  menu: {
    order: 20,
    icon: 'database',
    i18n: 'helpful_resources.module.title',
    url: '/helpful-resources',
    activeRoutes: ['helpful-resources-list'],
  },
  interceptor: [
    {
      title: 'Полезные ресурсы',
      example: '/helpful-resources',
      regex: /^\/(helpful-resources|helpful_resources)$/,
      path: '/helpful-resources',
    },
    {
      title: 'Полезные ресурсы',
      example: '/helpful_resources/7',
      regex: /^\/(helpful-resources|helpful_resources)\/(.+)/,
      path: '/helpful-resources/$2',
    },
  ],
})
