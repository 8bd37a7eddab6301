import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'dashboard',
  access: true,
  menu: {
    order: -1000,
    icon: 'home',
    i18n: 'menu.views.MenuSlide.itemHome',
    url: '/',
    activeRoutes: ['dashboard'],
  },
  routes: [
    {
      path: '/',
      name: 'dashboard',
      component: () => import('./pages/HomePage.vue'),
    },
  ],
})
