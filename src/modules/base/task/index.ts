import { defineAppModule } from '@/core/modules/module'
import { opensPage } from '@/core/push/actions'

export default defineAppModule({
  name: 'task',
  access: true,
  stores: { task: () => import('./store').then((module) => module.useTaskStore) },
  routes: [
    {
      path: '/task/:id([a-z0-9]+)',
      name: 'full-task',
      component: () => import('./pages/TaskPage.vue'),
    },
  ],
  inapi: [
    { event: 'task/assigned', action: opensPage('/task/:id') },
    { event: 'quiz/task_reminder_notification', action: opensPage('/task/:id') },
  ],
  itemPages: { task: '/task/:id' },
})
