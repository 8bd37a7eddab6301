import type { RouteRecordRaw } from 'vue-router'

const id = (name: string) => `:${name}([a-z0-9]+)`

export const questRoutes: RouteRecordRaw[] = [
  { path: '/quests', name: 'quests', component: () => import('./pages/QuestsPage.vue') },
  {
    path: `/quest/student/${id('id')}`,
    name: 'quest-student',
    component: () => import('./pages/StudentQuestPage.vue'),
  },
  {
    path: `/quest/student/${id('questId')}/stage/${id('stageId')}`,
    name: 'quest-student-stage',
    component: () => import('./pages/StudentStagePage.vue'),
  },
  {
    path: `/quest/mentor/${id('id')}`,
    name: 'quest-mentor',
    component: () => import('./pages/MentorQuestPage.vue'),
  },
  {
    path: `/quest/mentor/${id('questId')}/student/${id('studentId')}`,
    name: 'quest-mentor-student',
    component: () => import('./pages/MentorStudentPage.vue'),
  },
  {
    path: `/quest/mentor/${id('questId')}/student/${id('studentId')}/task/${id('taskId')}/`,
    name: 'quest-mentor-user-task',
    component: () => import('./pages/MentorTaskPage.vue'),
  },
]
