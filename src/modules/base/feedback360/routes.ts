import type { RouteLocationNormalized, RouteRecordRaw, RouteRecordSingleView } from 'vue-router'
import { redirectFrom } from '@/core/router/redirect'

/** Tabs have the portal's keys in their route names. */
export const feedback360RouteName = (key: string) => `feedback360_${key}`
export const tabKeys: readonly string[] = ['assessment', 'evaluating', 'team', 'manage']

const name = feedback360RouteName

export const ROUTES_NAME = {
  INDEX: name('index'),
  ASSESSMENT: name('assessment'),
  ASSESSMENT_EVALUATORS: name('assessment_evaluators'),
  ASSESSMENT_RESULT: name('assessment_result'),
  ASSESSMENT_RESULT_COMPETENCY: name('assessment_result_competency'),
  ASSESSMENT_INFO: name('assessment_info'),
  EVALUATING: name('evaluating'),
  EVALUATING_RATE: name('evaluating_rate'),
  SELF_RATE: name('selfRate'),
  MANAGE: name('manage'),
  MANAGE_EVALUATION: name('manage_item'),
  MANAGE_EVALUATION_USER: name('manage_evaluation_user'),
  MANAGE_EVALUATION_USER_EDIT: name('edit_user_evaluators'),
  MANAGE_RESULT: name('manage_result'),
  MANAGE_RESULT_COMPETENCY: name('manage_result_competency'),
  TEAM: name('team'),
  TEAM_EVALUATORS: name('team_evaluators'),
  TEAM_RESULT: name('team_result'),
  TEAM_RESULT_COMPETENCY: name('team_result_competency'),
}

/** Redirects at once when the tabs are known; otherwise the page loads them. */
async function redirectToFirstTab(to: RouteLocationNormalized) {
  const { useFeedback360MainStore } = await import('./store')
  const [first] = useFeedback360MainStore().tabs ?? []
  return first ? redirectFrom(to, { name: first.id }) : true
}

/** The viewer of an evaluation: the evaluated person, their head or an administrator. */
export type View = 'own' | 'team' | 'manage'

const page = (
  path: string,
  name: string,
  component: RouteRecordSingleView['component'],
  view?: View,
): RouteRecordRaw => ({ path: `/feedback360${path}`, name, component, props: view && { view } })

const results = () => import('./pages/ResultsPage.vue')
const competency = () => import('./pages/CompetencyPage.vue')
const evaluators = () => import('./pages/EvaluatorsPage.vue')
const rate = () => import('./pages/RatePage.vue')

export const feedback360Routes: RouteRecordRaw[] = [
  {
    path: '/feedback360',
    name: ROUTES_NAME.INDEX,
    component: () => import('./pages/FirstTab.vue'),
    beforeEnter: redirectToFirstTab,
  },

  page('/assessment', ROUTES_NAME.ASSESSMENT, () => import('./pages/AssessmentsPage.vue')),
  page('/assessment/:assessmentId/result', ROUTES_NAME.ASSESSMENT_RESULT, results, 'own'),
  page(
    '/assessment/:assessmentId/result/:competencyId',
    ROUTES_NAME.ASSESSMENT_RESULT_COMPETENCY,
    competency,
    'own',
  ),
  page(
    '/assessment/:assessmentId/evaluators',
    ROUTES_NAME.ASSESSMENT_EVALUATORS,
    evaluators,
    'own',
  ),
  page('/assessment/:assessmentId/selfRate', ROUTES_NAME.SELF_RATE, rate),
  {
    path: '/feedback360/assessment_info',
    name: ROUTES_NAME.ASSESSMENT_INFO,
    component: () => import('./pages/InstructionsPage.vue'),
    // Its content comes from the page before it.
    beforeEnter: (_to, from) => from.matched.length > 0 || { name: ROUTES_NAME.ASSESSMENT },
  },

  page('/evaluating', ROUTES_NAME.EVALUATING, () => import('./pages/EvaluatingPage.vue')),
  page('/evaluating/:userId/assessment/:assessmentId/rate', ROUTES_NAME.EVALUATING_RATE, rate),

  page('/team', ROUTES_NAME.TEAM, () => import('./pages/TeamPage.vue')),
  page('/team/:assessmentId/evaluators/:userId', ROUTES_NAME.TEAM_EVALUATORS, evaluators, 'team'),
  page('/team/:assessmentId/result/:userId', ROUTES_NAME.TEAM_RESULT, results, 'team'),
  page(
    '/team/:assessmentId/result/:userId/:competencyId',
    ROUTES_NAME.TEAM_RESULT_COMPETENCY,
    competency,
    'team',
  ),

  page('/manage', ROUTES_NAME.MANAGE, () => import('./pages/ManagePage.vue')),
  page(
    '/manage/:assessmentId',
    ROUTES_NAME.MANAGE_EVALUATION,
    () => import('./pages/ManageAssessmentPage.vue'),
  ),
  page('/manage/:assessmentId/result/:userId', ROUTES_NAME.MANAGE_RESULT, results, 'manage'),
  page(
    '/manage/:assessmentId/result/:userId/:competencyId',
    ROUTES_NAME.MANAGE_RESULT_COMPETENCY,
    competency,
    'manage',
  ),
  page(
    '/manage/:assessmentId/evaluators/:userId',
    ROUTES_NAME.MANAGE_EVALUATION_USER,
    () => import('./pages/ManageUserPage.vue'),
  ),
  page(
    '/manage/:assessmentId/evaluators/:userId/edit',
    ROUTES_NAME.MANAGE_EVALUATION_USER_EDIT,
    evaluators,
    'manage',
  ),
]
