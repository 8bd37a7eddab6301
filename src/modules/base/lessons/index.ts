import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { lessonLinks } from './links'
import { lessonRoutes } from './routes'

export default defineAppModule({
  name: 'lessons',
  access: false,
  stores: { lessons: () => import('./store').then((module) => module.useLessonsStore) },
  routes: lessonRoutes,
  menu: {
    order: 1,
    icon: 'file',
    i18n: 'menu.views.MenuSlide.itemLessons',
    url: '/lessons',
    activeRoutes: ['lessons', 'lessons-category', 'full-lesson'],
  },
  interceptor: lessonLinks,
  inapi: [{ event: 'lessons/published', action: opensPage('/lesson/:id') }],
  itemPages: { lesson: '/lesson/:id' },
})
