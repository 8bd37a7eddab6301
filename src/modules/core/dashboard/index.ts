import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'dashboard',
  access: true,
  stores: { dashboard: () => import('./store').then((module) => module.useDashboardStore) },
  routes: [
    {
      path: '/',
      name: 'dashboard',
      // Always open, as guards lead here.
      meta: { module: undefined },
      component:
        import.meta.env.VITE_PLATFORM === 'desktop'
          ? () => import('./desktop/DesktopHomePage.vue')
          : async () => {
              const [page, { preloadFirstWidgets }] = await Promise.all([
                import('./pages/HomePage.vue'),
                import('./widgets'),
              ])
              await preloadFirstWidgets()
              return page
            },
    },
  ],
  menu: {
    order: -1000,
    icon: 'home',
    i18n: 'menu.views.MenuSlide.itemHome',
    url: '/',
    activeRoutes: ['dashboard'],
  },
  interceptor: [{ title: 'Главная', example: '/', regex: /^\/$/, path: '/' }],
  sharedComponents: {
    'home-banners': {
      load: () => import('./components/QvSlideBanners.vue'),
      evenIfClosed: true,
    },
  },
  homeWidgets: {
    banners: () => import('./components/QvSlideBanners.vue'),
    miniwidgets: () => import('./components/QvMiniWidgets.vue'),
    post: () => import('./components/QvNewPosts.vue'),
    study: () => import('./components/QvEducation.vue'),
    comments: () => import('./components/QvNewComments.vue'),
  },
})
