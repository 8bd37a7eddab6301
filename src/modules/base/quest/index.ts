import { fillAddress } from '@/core/modules/item-pages'
import { defineAppModule, type InApiHandler } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'
import { openAndRefresh } from '@/core/router/page-params'
import { questLinks } from './links'
import { questRoutes } from './routes'

/** `opensPage` for reminders and tasks, in which the portal sends 0 for a missing id. */
function opensPageWithIds(address: string): InApiHandler['action'] {
  const open = opensPage(address)
  return (data, event) => {
    const present = Object.entries(data).filter(([, value]) => value !== 0 && value !== '0')
    return open(Object.fromEntries(present), event)
  }
}

const opensStudent: InApiHandler['action'] = (data) => {
  const path = fillAddress('/quest/mentor/:questId/student/:studentId', data)
  const { openStageId } = data
  if (path) openAndRefresh({ path, query: openStageId ? { openStageId: String(openStageId) } : {} })
}

export default defineAppModule({
  name: 'quest',
  access: false,
  stores: {
    quest: () => import('./store').then((module) => module.useQuestStore),
    'quest-mentor': () => import('./mentor-store').then((module) => module.useQuestMentorStore),
  },
  routes: questRoutes,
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
  interceptor: questLinks,
  inapi: [
    {
      event: 'quests/student.task',
      example: { taskId: 213 },
      action: opensPageWithIds('/task/:taskId'),
    },
    {
      event: 'quests/mentor.task',
      example: { questId: 173, studentId: 12, taskId: 706 },
      action: opensPageWithIds('/quest/mentor/:questId/student/:studentId/task/:taskId/'),
    },
    { event: 'quests/student', action: opensPage('/quest/student/:id') },
    { event: 'quests/mentor', action: opensPage('/quest/mentor/:id') },
    {
      event: 'quests/mentor.student',
      example: { questId: 173, studentId: 12, openStageId: 1400 },
      action: opensStudent,
    },
    { event: 'quiz/quest_reminder_notification', action: opensPageWithIds('/quest/student/:id') },
    {
      event: 'quiz/quest_stage_reminder_notification',
      example: { questId: 176, id: 1400 },
      action: opensPageWithIds('/quest/student/:questId/stage/:id'),
    },
  ],
})
