import { defineAppModule } from '@/core/modules/module'

const store = () => import('./store').then((module) => module.useSavedStore)

export default defineAppModule({
  name: 'saved',
  access: false,
  stores: { saved: store },
  routes: [
    {
      path: '/saved',
      name: 'saved',
      component: () => import('./pages/SavedPage.vue'),
    },
  ],
  menu: {
    order: 1000,
    icon: 'bookmark',
    i18n: 'menu.views.MenuSlide.itemSaved',
    url: '/saved',
    activeRoutes: ['saved'],
  },
  interceptor: [
    {
      title: 'Мой профиль',
      example: '/profile/favorite',
      regex: /^\/profile\/favorite$/,
      path: '/saved',
    },
  ],
  onFirstBoot: () => store().then((useSavedStore) => useSavedStore().readOnce()),
  onFirstBootOnline: () => store().then((useSavedStore) => useSavedStore().syncData()),
  onSessionEnd: () => indexedDB.deleteDatabase('saved'),
})
