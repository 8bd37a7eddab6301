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
import type { EvaluatorsForm, EvaluatorsOf } from './evaluators'
import type { ManageAssessment, ManageListItem, ManageStatistics } from './manage'
import type { AssessmentResult, Competency, RateValue } from './results'
import type { AnswerForm, AssessmentSurvey, SurveyOf } from './survey'

const get = async <Answer>(path: string, params?: object) =>
  (await portalHttpClient.get<Answer>(path, { params })).data

const base = '/api/v1/assessment360'
const surveyPath = ({ userId, assessmentId }: SurveyOf) =>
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

/** Final, although it is a GET: only the person's own "yes" may call it. */
export function refuseEvaluating({ userId, assessmentId }: SurveyOf) {
  const id = surveyCacheKey(assessmentId, userId)
  async function find() {
    const row = (await fetchEvaluating()).find((one) => one.id === id)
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

export const fetchSurvey = async (of: SurveyOf) =>
  readSurvey(await get<AssessmentSurvey>(surveyPath(of)))

/** The portal sends the scale's labels as a list, as a record or not at all; open questions may lack a value. */
function readSurvey({ form, ...survey }: AssessmentSurvey): AssessmentSurvey {
  const { assessmentConfiguration } = form
  const open = { value: null, answered: false, dont_know: false }
  const questions = toArray(form.questions, open).map((question) => {
    const isPlace = question.type === 'scale' && question.value
    return isPlace ? { ...question, value: Number(question.value) } : question
  })
  const labels: unknown = assessmentConfiguration?.scaleLabels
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

export const startSurvey = ({ userId, assessmentId }: SurveyOf) => {
  const of = { userId, assessmentId }
  const find = async () => ((await fetchSurvey(of)).started ? {} : undefined)
  return portalHttpClient.post<object>(`${surveyPath(of)}/start`, of, {
    ifUnanswered: checkSaved(find, { isStep: true }),
  })
}

/** Whoever doesn't know answers nothing else. */
export async function postSurveyAnswers(of: SurveyOf, given: AnswerForm) {
  const answers = Object.fromEntries(
    Object.entries(given).map(([id, { dont_know, value }]) => [
      id,
      dont_know ? { dont_know: true, value: '' } : { value },
    ]),
  )
  const { data } = await portalHttpClient.post<AssessmentSurvey | null>(
    surveyPath(of),
    toFormData({ answers }),
  )
  return data?.form?.questions ? readSurvey(data) : null
}

/** A mean says nothing without the kind of evaluator. */
const ratesOf = (values?: readonly RateValue[] | null) => toArray(values).filter(({ type }) => type)

/** An evaluation without answers may come without its parts. */
function readResult(sent: AssessmentResult): AssessmentResult {
  const scale = { scaleQuestionMinValue: 0, scaleQuestionMaxValue: 0 }
  const parts = { results: { assessment: {}, user: {} }, statistics: {}, configuration: scale }
  const { results, statistics, configuration } = coerceTo<AssessmentResult>(parts, sent)
  const competencies = Object.entries<Competency | null>(results.competencies ?? {}).flatMap(
    ([id, one]) => {
      if (!one || Array.isArray(one)) return []
      const questions = toArray(one.questions).map((question) => ({
        ...question,
        values: ratesOf(question.values),
      }))
      return [[id, { ...one, values: ratesOf(one.values), questions }]]
    },
  )
  return {
    results: { ...results, competencies: Object.fromEntries(competencies) },
    statistics: { ...statistics, values: ratesOf(statistics.values) },
    configuration,
  }
}

export const fetchAssessmentResult = async ({ assessmentId }: SurveyOf) =>
  readResult(await get(base + portalPath`/assessment/${assessmentId}/result`))

export const fetchTeamResult = async ({ assessmentId, userId }: SurveyOf) =>
  readResult(await get(base + portalPath`/team/${assessmentId}/result/${userId}`))

export const fetchManageResult = async ({ assessmentId, userId }: SurveyOf) =>
  readResult(
    await get(base + portalPath`/manage/assessment/${assessmentId}/result/${userId}`, {
      headAction: true,
    }),
  )

/** A head's view of a list has an address of its own. */
const evaluatorsPath = ({ assessmentId, userId, scheme }: EvaluatorsOf) =>
  scheme === 'team'
    ? base + portalPath`/team/${assessmentId}/evaluators/${userId}`
    : portalPath`/api/v1/assessment/assessment/${assessmentId}/evaluators/${userId}`

/** The portal sends the evaluators as a list or by their ids. */
const readForm = (form: EvaluatorsForm): EvaluatorsForm => ({
  ...coerceTo({ assessment: {}, user: {} }, form),
  evaluators: toArray(form.evaluators),
  heads: toArray(form.heads),
})

export async function fetchEvaluatorsForm(of: EvaluatorsOf) {
  const { form } = await get<{ form?: EvaluatorsForm | null }>(evaluatorsPath(of), {
    headAction: of.isAdmin,
    includeCancelled: of.showCanceled,
  })
  return form ? readForm(form) : null
}

interface SavedList {
  form: Pick<EvaluatorsForm, 'valid'>
}
export async function saveEvaluatorsForm(
  of: EvaluatorsOf,
  list: { evaluators: Id[]; head: Id | null },
  ifUnanswered: IfUnanswered<SavedList>,
) {
  const { data } = await portalHttpClient.post<SavedList>(evaluatorsPath(of), toFormData(list), {
    params: { headAction: of.isAdmin },
    ifUnanswered,
  })
  return data.form
}

export async function searchEvaluators(
  { assessmentId, userId }: EvaluatorsOf,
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
  return toArray(assessments)
}

export const fetchManageAssessment = async (assessmentId: Id, page: number) =>
  (
    await get<{ assessment: ManageAssessment }>(
      base + portalPath`/manage/assessment/${assessmentId}`,
      { page },
    )
  ).assessment

export const fetchManageStatistics = async (assessmentId: Id) =>
  (
    await get<{ statistics: ManageStatistics }>(
      base + portalPath`/manage/assessment/${assessmentId}/statistics`,
    )
  ).statistics

export const clearEvaluatorMarks = ({ assessmentId, userId }: SurveyOf) =>
  portalHttpClient.post(
    base + portalPath`/manage/assessment/${assessmentId}/clearMarks`,
    {},
    { params: { userId } },
  )
