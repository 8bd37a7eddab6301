import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'lessons',
  access: false,
  menu: {
    order: 1,
    icon: 'file',
    i18n: 'menu.views.MenuSlide.itemLessons',
    url: '/lessons',
    activeRoutes: ['lessons', 'lessons-category', 'full-lesson'],
  },
})
