import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'community',
  access: false,
  menu: {
    order: 4,
    icon: 'account-multiple-big',
    i18n: 'menu.views.MenuSlide.itemCommunity',
    url: '/community',
    activeRoutes: ['community'],
  },
})
