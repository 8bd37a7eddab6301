import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import type { PortalCommunityPost } from './community'
import { communityLinks } from './links'
import { communityRoutes } from './routes'

declare module '@/core/modules/shared-components' {
  interface SharedComponents {
    /** The card of a post that the caller has loaded. */
    'community-card': { props: { postData: PortalCommunityPost; showCommunity?: boolean } }
  }
}

const postPage = '/community/:id/record/:recordId'

export default defineAppModule({
  name: 'community',
  access: false,
  stores: { community: () => import('./store').then((module) => module.useCommunityStore) },
  routes: communityRoutes,
  menu: {
    order: 4,
    icon: 'account-multiple-big',
    i18n: 'menu.views.MenuSlide.itemCommunity',
    url: '/community',
    activeRoutes: ['community'],
  },
  interceptor: communityLinks,
  inapi: [
    {
      event: 'community/communityContentPublished',
      example: { communityId: 2, communityContentId: 8 },
      action: opensPage('/community/:communityId/record/:communityContentId'),
    },
  ],
  itemPages: { community: postPage, 'community/communityContent': postPage },
  sharedComponents: { 'community-card': () => import('./components/QvCommunityPost.vue') },
})
