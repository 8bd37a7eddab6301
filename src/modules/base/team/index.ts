import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { teamLinks } from './links'
import { teamRoutes } from './routes'

export default defineAppModule({
  name: 'team',
  access: false,
  stores: { team: () => import('./store').then((module) => module.useTeamStore) },
  routes: teamRoutes,
  menu: {
    order: 13,
    icon: 'team',
    i18n: 'menu.views.MenuSlide.itemTeam',
    url: '/team',
    activeRoutes: ['team', 'team-single', 'team-member'],
  },
  interceptor: teamLinks,
  inapi: [{ event: 'team/published', action: opensPage('/team/:id') }],
})
