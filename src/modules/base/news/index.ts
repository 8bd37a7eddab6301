import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { newsLinks } from './links'
import { newsRoutes } from './routes'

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
  inapi: [{ event: 'news/published', example: { id: 15 }, action: opensPage('/news/:id') }],
  itemPages: { news: '/news/:id' },
  homeWidgets: { news: () => import('./components/QvNewsList.vue') },
})
