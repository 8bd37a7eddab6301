import type { InterceptorRule } from '@/core/links/rules'
import { ROUTES_NAME } from './routes'

/** The first match counts. Some addresses of the portal differ from the app's, such as "head" for "manage". */
const rules: [
  example: string,
  regex: RegExp,
  name: string,
  params?: { assessmentId: string; userId?: string },
][] = [
  ['/feedback360', /^\/feedback360$/, ROUTES_NAME.INDEX],
  ['/feedback360/assessment', /^\/feedback360\/assessment$/, ROUTES_NAME.ASSESSMENT],
  [
    '/feedback360/assessment/278/selfRate',
    /^\/feedback360\/assessment\/(.+)\/selfRate$/,
    ROUTES_NAME.SELF_RATE,
    { assessmentId: 'regex.$1' },
  ],
  ['/feedback360/evaluating', /^\/feedback360\/evaluating$/, ROUTES_NAME.EVALUATING],
  [
    '/feedback360/evaluating/19167/assessment/229/rate',
    /^\/feedback360\/evaluating\/(.+)\/assessment\/(.+)\/rate$/,
    ROUTES_NAME.EVALUATING_RATE,
    { userId: 'regex.$1', assessmentId: 'regex.$2' },
  ],
  [
    '/feedback360/team/229/evaluators/20200',
    /^\/feedback360\/team\/(.+)\/evaluators\/(.+)$/,
    ROUTES_NAME.TEAM_EVALUATORS,
    { userId: 'regex.$2', assessmentId: 'regex.$1' },
  ],
  [
    '/feedback360/assessment/324/evaluators',
    /^\/feedback360\/assessment\/(.+)\/evaluators$/,
    ROUTES_NAME.ASSESSMENT_EVALUATORS,
    { assessmentId: 'regex.$1' },
  ],
  ['/feedback360/team', /^\/feedback360\/team$/, ROUTES_NAME.TEAM],
  [
    '/feedback360/assessment/324/result',
    /^\/feedback360\/assessment\/(.+)\/result$/,
    ROUTES_NAME.ASSESSMENT_RESULT,
    { assessmentId: 'regex.$1' },
  ],
  ['/feedback360/manage/', /^\/feedback360\/(manage|head)$/, ROUTES_NAME.MANAGE],
  [
    '/feedback360/manage/assessment/319/user/20259',
    /^\/feedback360\/(manage|head)\/assessment\/(.+)\/user\/(.+)$/,
    ROUTES_NAME.MANAGE_RESULT,
    { assessmentId: 'regex.$2', userId: 'regex.$3' },
  ],
  [
    '/feedback360/manage/assessment/1',
    /^\/feedback360\/(manage|head)\/assessment\/(.+)$/,
    ROUTES_NAME.MANAGE_EVALUATION,
    { assessmentId: 'regex.$2' },
  ],
  [
    '/feedback360/head/353/evaluators/20259',
    /^\/feedback360\/(manage|head)\/(.+)\/evaluators\/(.+)$/,
    ROUTES_NAME.MANAGE_EVALUATION_USER,
    { assessmentId: 'regex.$2', userId: 'regex.$3' },
  ],
  [
    '/feedback360/team/126/user/19168/result',
    /^\/feedback360\/team\/(.+)\/user\/(.+)\/result$/,
    ROUTES_NAME.TEAM_RESULT,
    { assessmentId: 'regex.$1', userId: 'regex.$2' },
  ],
]

export const feedback360Interceptors: InterceptorRule[] = rules.map(
  ([example, regex, name, params]) => ({
    title: 'Оценка 360',
    example,
    regex,
    route: { name, params },
  }),
)
