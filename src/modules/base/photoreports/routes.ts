import type { RouteLocationNormalized, RouteLocationRaw, RouteRecordRaw } from 'vue-router'
import { redirectFrom } from '@/core/router/redirect'
import type { Id } from '@/core/store/entities'

const DepartmentsPage = () => import('./pages/DepartmentsPage.vue')

/** Opens the first tab if it is known; otherwise the page loads the tabs. */
async function redirectToFirstTab(to: RouteLocationNormalized) {
  const { usePhotoReportsStore } = await import('./store')
  const [first] = usePhotoReportsStore().tabs
  return first
    ? redirectFrom(to, { name: 'photoreports_departments_list', params: { type: first.key } })
    : true
}

export const photoReportRoutes: RouteRecordRaw[] = [
  {
    path: '/photoreports',
    name: 'photoreports_index',
    component: DepartmentsPage,
    meta: { tab: 'type' },
    beforeEnter: redirectToFirstTab,
  },
  { path: '/photoreports/any', name: 'photoreports_departments_any', redirect: '/photoreports' },
  {
    path: '/photoreports/:type',
    name: 'photoreports_departments_list',
    component: DepartmentsPage,
    meta: { tab: 'type' },
  },
  {
    path: '/photoreports/:type/department/:departmentId',
    name: 'photoreports_department',
    component: () => import('./pages/DepartmentPage.vue'),
    meta: { tab: 'type' },
  },
  {
    path: '/photoreports/:type/department/:departmentId/report/:reportId',
    name: 'photoreports_department_report',
    component: () => import('./pages/ReportPage.vue'),
  },
]

/** The page of a department. `type` is the tab; portals without tabs have departments, too. */
export function departmentPage(type: string | undefined, departmentId: Id): RouteLocationRaw {
  return {
    name: 'photoreports_department',
    params: { type: type || 'any', departmentId: String(departmentId) },
  }
}

export function reportPage(type: string, departmentId: Id, reportId: Id): RouteLocationRaw {
  return {
    name: 'photoreports_department_report',
    params: { type, departmentId: String(departmentId), reportId: String(reportId) },
  }
}
