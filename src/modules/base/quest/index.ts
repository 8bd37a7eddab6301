import { defineAppModule } from '@/core/modules/module'

export default defineAppModule({
  name: 'quest',
  access: false,
  menu: {
    order: 6,
    icon: 'quest-map',
    i18n: 'menu.views.MenuSlide.itemQuests',
    url: '/quests',
    activeRoutes: [
      'quests',
      'quest-student',
      'quest-mentor',
      'quest-student-stage',
      'quest-mentor-student',
      'quest-mentor-user-task',
    ],
  },
  itemPages: { quest: '/quest/student/:id' },
})
