import { linksInterceptor } from '@/core/links/interceptor'
import { defineAppModule, type InApiHandler } from '@/core/modules/module'
import { openAddress } from '@/core/router/current'
import { checklistLinks } from './links'
import { checklistsRoutes } from './routes'

const opensChecklist: InApiHandler['action'] = ({ url }) =>
  url ? linksInterceptor(String(url)) : openAddress('/checklists')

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
  interceptor: checklistLinks,
  inapi: [
    { event: 'checklist.create', action: opensChecklist },
    { event: 'checklist.exam', action: opensChecklist },
  ],
})
