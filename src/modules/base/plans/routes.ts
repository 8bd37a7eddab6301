import type { RouteLocationNormalized, RouteRecordRaw } from 'vue-router'
import { redirectFrom } from '@/core/router/redirect'
import type { PersonPageProps } from './constants'

/** All tabs of a person share a page; each has its own address. */
function personPage(tab: PersonPageProps['tab']) {
  return {
    component: () => import('./person/PersonPage.vue'),
    meta: { tab: 'listType' },
    props: ({ params: { userId, listType } }: RouteLocationNormalized): PersonPageProps => ({
      tab,
      userId: userId ? String(userId) : undefined,
      listType: listType === 'completed' ? 'completed' : 'active',
    }),
  }
}

/** Redirects at once when the tabs are known; otherwise the page loads them. */
async function redirectToFirstTab(to: RouteLocationNormalized) {
  const { usePlansMainStore } = await import('./person/store')
  const { tabs } = usePlansMainStore().person()
  if (!tabs) return true
  const { firstTab } = await import('./person/first-tab')
  return redirectFrom(to, { path: firstTab(tabs) })
}

const peoplePage = () => import('./lists/PeoplePage.vue')
const listType = ':listType(active|completed)?'
const member = '/plans/team/:userId([a-z0-9]+)'

export const plansRoutes: RouteRecordRaw[] = [
  {
    path: '/plans',
    name: 'plans',
    component: () => import('./person/PlansFirstTab.vue'),
    beforeEnter: redirectToFirstTab,
  },
  { path: `/plans/my_goals/${listType}`, name: 'plans-my-goals', ...personPage('my_goals') },
  {
    path: '/plans/my_competencies',
    name: 'plans-my-competencies',
    ...personPage('my_competencies'),
  },
  { path: `/plans/my_plans/${listType}`, name: 'plans-my-plans', ...personPage('my_plans') },
  {
    path: '/plans/modify/:planId?/:userId?',
    name: 'plans-my-plans-modify',
    component: () => import('./editor/PlanEditorPage.vue'),
  },
  {
    path: '/plans/my_team',
    name: 'plans-my-team',
    component: peoplePage,
    props: { tab: 'my_team' },
  },
  {
    path: '/plans/employees',
    name: 'plans-employees',
    component: peoplePage,
    props: { tab: 'employees' },
  },
  {
    path: member,
    name: 'plans-my-team-user',
    redirect: ({ params: { userId } }) => ({
      name: 'plans-my-team-user-goals',
      params: { userId },
    }),
  },
  {
    path: `${member}/my_goals/${listType}`,
    name: 'plans-my-team-user-goals',
    ...personPage('my_goals'),
  },
  {
    path: `${member}/my_competencies`,
    name: 'plans-my-team-user-competencies',
    ...personPage('my_competencies'),
  },
  {
    path: `${member}/my_plans/${listType}`,
    name: 'plans-my-team-user-plans',
    ...personPage('my_plans'),
  },
  { path: '/plans/:rest(.*)*', name: 'plans-any', redirect: '/plans/my_goals' },
]
