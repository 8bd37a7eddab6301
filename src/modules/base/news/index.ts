import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { newsLinks } from './links'
import type { NewsRecord } from './news'
import { newsRoutes } from './routes'

declare module '@/core/modules/shared-components' {
  interface SharedComponents {
    /** The card of news that the caller has loaded. */
    'news-card': { props: { postData: Pick<NewsRecord, 'id'> & Partial<NewsRecord> } }
  }
}

export default defineAppModule({
  name: 'news',
  access: false,
  stores: { news: () => import('./store').then((module) => module.useNewsStore) },
  routes: newsRoutes,
  menu: {
    order: 7,
    icon: 'newspaper',
    i18n: 'menu.views.MenuSlide.itemNews',
    url: '/news',
    activeRoutes: ['news', 'news-category', 'full-news'],
  },
  interceptor: newsLinks,
  inapi: [{ event: 'news/published', action: opensPage('/news/:id') }],
  itemPages: { news: '/news/:id' },
  sharedComponents: { 'news-card': () => import('./components/QvNewsCard.vue') },
  homeWidgets: { news: () => import('./components/QvNewsList.vue') },
})
