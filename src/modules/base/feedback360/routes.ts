import type { RouteRecordRaw } from 'vue-router'

/** A page's route name; the portal names the tabs by the same keys. */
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

/** The portal decides which tabs there are; the first one opens, at once when it is known. */
async function knownFirstTab() {
  const { useFeedback360MainStore } = await import('./store')
  const [first] = useFeedback360MainStore().tabs ?? []
  return first ? { name: first.id } : true
}

const results = () => import('./pages/ResultsPage.vue')
const competency = () => import('./pages/CompetencyPage.vue')
const evaluators = () => import('./pages/EvaluatorsPage.vue')
const rate = () => import('./pages/RatePage.vue')

export const feedback360Routes: RouteRecordRaw[] = [
  {
    path: '/feedback360',
    name: ROUTES_NAME.INDEX,
    component: () => import('./pages/FirstTab.vue'),
    beforeEnter: knownFirstTab,
  },
  {
    path: '/feedback360/manage',
    name: ROUTES_NAME.MANAGE,
    component: () => import('./pages/ManagePage.vue'),
  },
  {
    path: '/feedback360/manage/:assessmentId',
    name: ROUTES_NAME.MANAGE_EVALUATION,
    component: () => import('./pages/ManageAssessmentPage.vue'),
  },
  {
    path: '/feedback360/manage/:assessmentId/result/:userId',
    name: ROUTES_NAME.MANAGE_RESULT,
    component: results,
    props: { view: 'manage' },
  },
  {
    path: '/feedback360/manage/:assessmentId/result/:userId/:competencyId',
    name: ROUTES_NAME.MANAGE_RESULT_COMPETENCY,
    component: competency,
    props: { view: 'manage' },
  },
  {
    path: '/feedback360/manage/:assessmentId/evaluators/:userId',
    name: ROUTES_NAME.MANAGE_EVALUATION_USER,
    component: () => import('./pages/ManageUserPage.vue'),
  },
  {
    path: '/feedback360/manage/:assessmentId/evaluators/:userId/edit',
    name: ROUTES_NAME.MANAGE_EVALUATION_USER_EDIT,
    component: evaluators,
    props: { view: 'manage' },
  },
  {
    path: '/feedback360/assessment',
    name: ROUTES_NAME.ASSESSMENT,
    component: () => import('./pages/AssessmentsPage.vue'),
  },
  {
    path: '/feedback360/assessment/:assessmentId/result',
    name: ROUTES_NAME.ASSESSMENT_RESULT,
    component: results,
    props: { view: 'own' },
  },
  {
    path: '/feedback360/assessment/:assessmentId/result/:competencyId',
    name: ROUTES_NAME.ASSESSMENT_RESULT_COMPETENCY,
    component: competency,
    props: { view: 'own' },
  },
  {
    path: '/feedback360/assessment/:assessmentId/evaluators',
    name: ROUTES_NAME.ASSESSMENT_EVALUATORS,
    component: evaluators,
    props: { view: 'own' },
  },
  {
    path: '/feedback360/assessment_info',
    name: ROUTES_NAME.ASSESSMENT_INFO,
    component: () => import('./pages/InstructionsPage.vue'),
    // What it tells comes from the page before it.
    beforeEnter: (_to, from) => from.matched.length > 0 || { name: ROUTES_NAME.ASSESSMENT },
  },
  {
    path: '/feedback360/assessment/:assessmentId/selfRate',
    name: ROUTES_NAME.SELF_RATE,
    component: rate,
  },
  {
    path: '/feedback360/evaluating',
    name: ROUTES_NAME.EVALUATING,
    component: () => import('./pages/EvaluatingPage.vue'),
  },
  {
    path: '/feedback360/evaluating/:userId/assessment/:assessmentId/rate',
    name: ROUTES_NAME.EVALUATING_RATE,
    component: rate,
  },
  {
    path: '/feedback360/team',
    name: ROUTES_NAME.TEAM,
    component: () => import('./pages/TeamPage.vue'),
  },
  {
    path: '/feedback360/team/:assessmentId/evaluators/:userId',
    name: ROUTES_NAME.TEAM_EVALUATORS,
    component: evaluators,
    props: { view: 'team' },
  },
  {
    path: '/feedback360/team/:assessmentId/result/:userId',
    name: ROUTES_NAME.TEAM_RESULT,
    component: results,
    props: { view: 'team' },
  },
  {
    path: '/feedback360/team/:assessmentId/result/:userId/:competencyId',
    name: ROUTES_NAME.TEAM_RESULT_COMPETENCY,
    component: competency,
    props: { view: 'team' },
  },
]
