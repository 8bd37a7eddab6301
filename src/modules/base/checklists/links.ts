import type { InterceptorRule } from '@/core/links/rules'

const title = 'Чек-листы'

/** Some addresses of the portal begin with "checklist" instead of "checklists". */
export const checklistLinks: InterceptorRule[] = [
  { title, example: '/checklists', regex: /^\/(checklists|checklist)$/, path: '/checklists' },
  {
    title,
    example: '/checklist/preview/104/user/3',
    regex: /^\/checklist\/preview\/(.+)\/user\/(.+)$/,
    path: '/checklists/preview/$1/user/$2',
  },
  {
    title,
    example: '/checklist/team/3',
    regex: /^\/(checklists|checklist)\/(.+)/,
    path: '/checklists/$2',
  },
]
