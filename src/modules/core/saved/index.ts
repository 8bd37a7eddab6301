import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'saved',
  access: false,
  menu: {
    order: 1000,
    icon: 'bookmark',
    i18n: 'menu.views.MenuSlide.itemSaved',
    url: '/saved',
    activeRoutes: ['saved'],
  },
  onSessionEnd: () => indexedDB.deleteDatabase('saved'),
})
