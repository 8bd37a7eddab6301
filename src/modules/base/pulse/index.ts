import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { pulseLinks } from './links'
import type { PortalPulsePost } from './post'
import { pulseRoutes } from './routes'

declare module '@/core/modules/shared-components' {
  interface SharedComponents {
    /** The card of a post that the caller has loaded. */
    'pulse-card': { props: { postData: PortalPulsePost } }
  }
}

export default defineAppModule({
  name: 'pulse',
  access: false,
  stores: { pulse: () => import('./store').then((module) => module.usePulseStore) },
  routes: pulseRoutes,
  menu: {
    order: 10,
    icon: 'pulse',
    i18n: 'menu.views.MenuSlide.itemPulse',
    url: '/pulse',
    activeRoutes: ['pulse', 'full-pulse'],
  },
  interceptor: pulseLinks,
  inapi: [{ event: 'pulse/published', action: opensPage('/pulse/:id') }],
  itemPages: { pulse: '/pulse/:id' },
  sharedComponents: { 'pulse-card': () => import('./components/QvPulseCard.vue') },
})
