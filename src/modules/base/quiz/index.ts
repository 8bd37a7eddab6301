import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'quiz',
  access: false,
  menu: {
    order: 21,
    icon: 'poll',
    i18n: 'menu.views.MenuSlide.itemQuiz',
    url: '/quiz',
    activeRoutes: ['quiz'],
  },
  itemPages: { quiz: '/quiz/:id' },
})
