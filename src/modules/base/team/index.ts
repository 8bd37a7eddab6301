import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'team',
  access: false,
  menu: {
    order: 13,
    icon: 'team',
    i18n: 'menu.views.MenuSlide.itemTeam',
    url: '/team',
    activeRoutes: ['team', 'team-single', 'team-member'],
  },
})
