import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'news',
  access: false,
  menu: {
    order: 7,
    icon: 'newspaper',
    i18n: 'menu.views.MenuSlide.itemNews',
    url: '/news',
    activeRoutes: ['news', 'news-category', 'full-news'],
  },
  itemPages: { news: '/news/:id' },
})
