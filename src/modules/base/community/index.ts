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
  itemPages: {
    community: '/community/:id/record/:recordId',
    'community/communityContent': '/community/:id/record/:recordId',
  },
})
