import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'tilda',
  access: false,
  stores: { tilda: () => import('./store').then((module) => module.useTildaStore) },
  routes: [
    {
      path: '/tilda/:id([a-z0-9]+)',
      // Ids have no capital letters.
      sensitive: true,
      name: 'tilda',
      component: () => import('./TildaPage.vue'),
      meta: { layout: 'tilda-layout' },
    },
  ],
})
