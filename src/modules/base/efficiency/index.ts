import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'efficiency',
  access: false,
  stores: { efficiency: () => import('./store').then((module) => module.useEfficiencyStore) },
  routes: [
    {
      path: '/efficiency',
      name: 'efficiency',
      component: () => import('./pages/EfficiencyPage.vue'),
    },
  ],
})
