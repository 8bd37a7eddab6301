import { defineAppModule } from '@/core/modules/module'
import { opensLink } from '@/core/push/actions'
import { checklistLinks } from './links'
import { checklistsRoutes } from './routes'

export default defineAppModule({
  name: 'checklists',
  access: false,
  stores: { checklists: () => import('./store').then((module) => module.useChecklistsStore) },
  routes: checklistsRoutes,
  menu: {
    order: 20,
    icon: 'list',
    i18n: 'checklists.module.title',
    url: '/checklists',
  },
  resumes: { 'checklist/': () => import('./answer-files').then((module) => module.resumeDrafts) },
  interceptor: checklistLinks,
  inapi: [
    { event: 'checklist.create', action: opensLink('/checklists') },
    { event: 'checklist.exam', action: opensLink('/checklists') },
  ],
})
