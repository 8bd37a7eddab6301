import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { blogLinks } from './links'
import type { PortalBlogPost } from './post'
import { blogRoutes } from './routes'

declare module '@/core/modules/shared-components' {
  interface SharedComponents {
    /** The card of a post that the caller has loaded. */
    'blogs-card': { props: { postData: PortalBlogPost; hideActions?: boolean } }
  }
}

const store = () => import('./store').then((module) => module.useBlogsStore)

/** The portal calls blogs "discuss". */
export default defineAppModule({
  name: 'blogs',
  access: false,
  stores: { blogs: store },
  routes: blogRoutes,
  menu: {
    order: 20,
    icon: 'comment-text',
    i18n: 'blogs.module.title',
    url: '/blogs',
  },
  interceptor: blogLinks,
  inapi: [
    { event: 'discuss.publish', action: opensPage('/blogs') },
    { event: 'discuss.delete', action: opensPage('/blogs') },
  ],
  itemPages: { discuss: '/blogs/:id' },
  sharedComponents: { 'blogs-card': () => import('./components/QvBlogsPostCard.vue') },
  homeWidgets: { discuss: () => import('./components/QvBlogsWidget.vue') },
  onHomeData: async ({ discuss }) => (await store())().setHome(discuss),
})
