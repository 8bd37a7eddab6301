import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'search',
  access: false,
  stores: { search: () => import('./store').then((module) => module.useSearchStore) },
  routes: [{ path: '/search', name: 'search', component: () => import('./pages/SearchPage.vue') }],
})
