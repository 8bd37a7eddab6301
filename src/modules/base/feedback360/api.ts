import { checkSaved } from '@/core/offline/if-unanswered'
import { coerceTo, toArray, recordIn } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath, type IfUnanswered } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import { useAuthStore } from '@/core/session/auth'
import {
  isRefusable,
  readRows,
  statusRules,
  surveyCacheKey,
  type AssessmentPerson,
  type EvaluationRow,
} from './assessment'
import type { EvaluatorsForm, EvaluatorsQuery } from './evaluators'
import type { ManageAssessment, ManageListItem, ManageStatistics } from './manage'
import type { AssessmentResult, Competency, RateValue } from './results'
import type { AnswerForm, AssessmentSurvey, SurveyIds } from './survey'

const get = async <Answer>(path: string, params?: object) =>
  (await portalHttpClient.get<Answer>(path, { params })).data

const base = '/api/v1/assessment360'
const surveyPath = ({ userId, assessmentId }: SurveyIds) =>
  base + portalPath`/assessment/${assessmentId}/survey/${userId}`

export async function fetchEvaluating() {
  const { items } = await get<{ items: EvaluationRow[] }>(`${base}/evaluating`)
  return readRows(items, statusRules.evaluating)
}

export async function fetchAssessments() {
  const { items } = await get<{ items: EvaluationRow[] }>(`${base}/assessments`)
  return readRows(items, statusRules.assessments, { id: useAuthStore().userId, name: '' })
}

export async function fetchTeam(term: string) {
  const { users } = await get<{ users: EvaluationRow[] }>(`${base}/team`, {
    term: term || undefined,
  })
  return readRows(users, statusRules.team)
}

/** Can't be undone, although it is a GET: call it only after the user has confirmed. */
export function refuseEvaluating({ userId, assessmentId }: SurveyIds) {
  const id = surveyCacheKey(assessmentId, userId)
  async function find() {
    const row = (await fetchEvaluating()).find((row) => row.id === id)
    return row && isRefusable(row, useAuthStore().userId) ? undefined : {}
  }
  return portalHttpClient.get<object>(
    base + portalPath`/evaluating/${userId}/assessment/${assessmentId}/cancelled`,
    { isWrite: true, ifUnanswered: checkSaved(find, { isStep: true }) },
  )
}

export const fetchTabs = async () =>
  (await get<{ tabs?: { key: string; text: string }[] | null }>(`${base}/tabs`)).tabs ?? []

export const fetchRules = async () => (await get<{ rules: string }>(`${base}/rules`)).rules

export const fetchSurvey = async (ids: SurveyIds) =>
  readSurvey(await get<AssessmentSurvey>(surveyPath(ids)))

/**
 * The scale's labels may be a list, a record or missing; its ends may be missing, as an empty 0; unanswered
 * questions may lack a value.
 */
function readSurvey({ form, ...survey }: AssessmentSurvey): AssessmentSurvey {
  const scale = { scaleQuestionMinValue: 0, scaleQuestionMaxValue: 10 }
  const assessmentConfiguration = coerceTo(scale, form.assessmentConfiguration)
  const unanswered = { value: null, answered: false, dont_know: false }
  const questions = toArray(form.questions, unanswered).map((question) => {
    const hasRate = question.type === 'scale' && question.value
    return hasRate ? { ...question, value: Number(question.value) } : question
  })
  const labels: unknown = assessmentConfiguration.scaleLabels
  const scaleLabels = labels && typeof labels === 'object' ? { ...labels } : null
  return {
    ...survey,
    nextEvaluating: recordIn(survey.nextEvaluating),
    form: {
      ...form,
      questions,
      assessmentConfiguration: { ...assessmentConfiguration, scaleLabels },
    },
  }
}

export const startSurvey = ({ userId, assessmentId }: SurveyIds) => {
  const ids = { userId, assessmentId }
  const find = async () => ((await fetchSurvey(ids)).started ? {} : undefined)
  return portalHttpClient.post<object>(`${surveyPath(ids)}/start`, ids, {
    ifUnanswered: checkSaved(find, { isStep: true }),
  })
}

/** "I don't know" is sent without a value. */
export async function postSurveyAnswers(ids: SurveyIds, answerForm: AnswerForm) {
  const answers = Object.fromEntries(
    Object.entries(answerForm).map(([id, { dont_know, value }]) => [
      id,
      dont_know ? { dont_know: true, value: '' } : { value },
    ]),
  )
  const { data } = await portalHttpClient.post<AssessmentSurvey | null>(
    surveyPath(ids),
    toFormData({ answers }),
  )
  return data?.form?.questions ? readSurvey(data) : null
}

/** Averages without a kind of evaluator are left out. */
const ratesOf = (values?: readonly RateValue[] | null) => toArray(values).filter(({ type }) => type)

/** Fills in missing parts: an evaluation without answers may lack them. */
function readResult(answer: AssessmentResult): AssessmentResult {
  const scale = { scaleQuestionMinValue: 0, scaleQuestionMaxValue: 0 }
  const parts = { results: { assessment: {}, user: {} }, statistics: {}, configuration: scale }
  const { results, statistics, configuration } = coerceTo<AssessmentResult>(parts, answer)
  const competencies = Object.entries<Competency | null>(results.competencies ?? {}).flatMap(
    ([id, competency]) => {
      if (!competency || Array.isArray(competency)) return []
      const questions = toArray(competency.questions).map((question) => ({
        ...question,
        values: ratesOf(question.values),
      }))
      return [[id, { ...competency, values: ratesOf(competency.values), questions }]]
    },
  )
  return {
    results: { ...results, competencies: Object.fromEntries(competencies) },
    statistics: { ...statistics, values: ratesOf(statistics.values) },
    configuration,
  }
}

export const fetchAssessmentResult = async ({ assessmentId }: SurveyIds) =>
  readResult(await get(base + portalPath`/assessment/${assessmentId}/result`))

export const fetchTeamResult = async ({ assessmentId, userId }: SurveyIds) =>
  readResult(await get(base + portalPath`/team/${assessmentId}/result/${userId}`))

export const fetchManageResult = async ({ assessmentId, userId }: SurveyIds) =>
  readResult(
    await get(base + portalPath`/manage/assessment/${assessmentId}/result/${userId}`, {
      headAction: true,
    }),
  )

/** Heads use another address than evaluated people and administrators. */
const evaluatorsPath = ({ assessmentId, userId, scheme }: EvaluatorsQuery) =>
  scheme === 'team'
    ? base + portalPath`/team/${assessmentId}/evaluators/${userId}`
    : portalPath`/api/v1/assessment/assessment/${assessmentId}/evaluators/${userId}`

/** The portal sends evaluators and heads as a list or as a record by id. */
const readForm = (form: EvaluatorsForm): EvaluatorsForm => ({
  ...coerceTo({ assessment: {}, user: {} }, form),
  evaluators: toArray(form.evaluators),
  heads: toArray(form.heads),
})

export async function fetchEvaluatorsForm(query: EvaluatorsQuery) {
  const { form } = await get<{ form?: EvaluatorsForm | null }>(evaluatorsPath(query), {
    headAction: query.isAdmin,
    includeCancelled: query.showCanceled,
  })
  return form ? readForm(form) : null
}

interface SavedList {
  form: Pick<EvaluatorsForm, 'valid'>
}
export async function saveEvaluatorsForm(
  query: EvaluatorsQuery,
  list: { evaluators: Id[]; head: Id | null },
  ifUnanswered: IfUnanswered<SavedList>,
) {
  const { data } = await portalHttpClient.post<SavedList>(evaluatorsPath(query), toFormData(list), {
    params: { headAction: query.isAdmin },
    ifUnanswered,
  })
  return data.form
}

export async function searchEvaluators(
  { assessmentId, userId }: EvaluatorsQuery,
  search: { term: string; exclude: readonly Id[] },
) {
  const { items } = await get<{ items?: AssessmentPerson[] }>(
    base + portalPath`/assessment/${assessmentId}/evaluators/${userId}`,
    { ...search, limit: 15 },
  )
  return toArray(items)
}

export async function fetchManageAssessments(term: string) {
  const { assessments } = await get<{ assessments?: ManageListItem[] }>(
    `${base}/manage/assessment`,
    { term },
  )
  return toArray(assessments, { completedAssessmentCount: 0, totalAssessmentCount: 0 })
}

export const fetchManageAssessment = async (assessmentId: Id, page: number) =>
  (
    await get<{ assessment: ManageAssessment }>(
      base + portalPath`/manage/assessment/${assessmentId}`,
      { page },
    )
  ).assessment

export async function fetchManageStatistics(assessmentId: Id) {
  const { statistics } = await get<{ statistics: ManageStatistics }>(
    base + portalPath`/manage/assessment/${assessmentId}/statistics`,
  )
  const none = { completedCount: 0, inProgressCount: 0, chooseCount: 0, confirmCount: 0 }
  return coerceTo(none, statistics)
}

export const clearEvaluatorMarks = ({ assessmentId, userId }: SurveyIds) =>
  portalHttpClient.post(
    base + portalPath`/manage/assessment/${assessmentId}/clearMarks`,
    {},
    { params: { userId } },
  )
