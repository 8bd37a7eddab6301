import type { RouteRecordRaw } from 'vue-router'

export const ROUTES = {
  TEAM: 'checklist-team',
  ASSIGNED: 'checklist-assigned',
  MY_CHECKLISTS: 'checklist-my',
  USER_PAGE: 'checklist-team-user',
  CHECKLIST_DETAIL: 'checklist-detail',
  CHECKLIST_PREVIEW: 'checklist-preview',
}

/** The portal's tabs have these route names as ids. */
export const tabNames: readonly string[] = [ROUTES.TEAM, ROUTES.ASSIGNED, ROUTES.MY_CHECKLISTS]

export const checklistsRoutes: RouteRecordRaw[] = [
  {
    path: '/checklists',
    name: ROUTES.TEAM,
    component: () => import('./pages/EmployeesPage.vue'),
    props: { tab: 'team' },
  },
  {
    path: '/checklists/assigned',
    name: ROUTES.ASSIGNED,
    component: () => import('./pages/EmployeesPage.vue'),
    props: { tab: 'assigned' },
  },
  {
    path: '/checklists/my',
    name: ROUTES.MY_CHECKLISTS,
    component: () => import('./pages/MyChecklistsPage.vue'),
  },
  {
    path: '/checklists/team/:id',
    name: ROUTES.USER_PAGE,
    component: () => import('./pages/EmployeePage.vue'),
  },
  {
    path: '/checklists/detail/:id/user/:userId',
    name: ROUTES.CHECKLIST_DETAIL,
    component: () => import('./pages/ExamPage.vue'),
  },
  {
    path: '/checklists/preview/:id/user/:userId',
    name: ROUTES.CHECKLIST_PREVIEW,
    component: () => import('./pages/ResultPage.vue'),
  },
]
