import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toArray } from '@/core/portal/answer'
import { sameId, type Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, markLoaded, type Page } from '@/patterns/lists/paged'
import * as api from './api'
import {
  personSummary,
  STATUS,
  surveyCacheKey,
  type Assessment,
  type EvaluationItem,
} from './assessment'
import type { EvaluatorsForm, EvaluatorsQuery } from './evaluators'
import type { ManageListItem, ManageStatistics, ManageUserRow } from './manage'
import type { AssessmentResult } from './results'
import { feedback360RouteName, tabKeys } from './routes'
import type { SurveyIds } from './survey'

/** For the page with a survey's instructions. */
interface SurveyToStart {
  assessmentId: Id
  /** HTML. */
  instructions: string
  /** Missing when the user evaluates themselves. */
  user?: ReturnType<typeof personSummary>
}

interface AssessmentTab {
  /** The name of its route. */
  id: string
  title: string
}

/** By survey, so that a late answer can't replace the results that are shown. */
type Results = Record<string, AssessmentResult>
const keyOf = ({ assessmentId, userId }: SurveyIds) => surveyCacheKey(assessmentId, userId)

const singlePage = <Item>(items: Item[]): Page<Item> => ({ items, hasMore: false })

/** The module's tabs and rules. */
export const useFeedback360MainStore = defineStore('feedback360Main', {
  persist: ['cache'],
  state: () => ({
    cache: { tabs: null as AssessmentTab[] | null },
    /** HTML. */
    rules: null as string | null,
  }),
  getters: { tabs: ({ cache }) => cache.tabs },
  actions: {
    async getTabs() {
      const tabs = (await api.fetchTabs()).filter(({ key }) => tabKeys.includes(key))
      this.cache.tabs = tabs.map(({ key, text }) => ({
        id: feedback360RouteName(key),
        title: text,
      }))
      markLoaded(this.cache.tabs)
      return this.cache.tabs
    },
    async getRules() {
      return (this.rules = await api.fetchRules())
    },
  },
})

/** Colleagues whom the user evaluates. */
export const useFeedback360EvaluatingStore = defineStore('feedback360Evaluating', {
  persist: ['cache'],
  state: () => ({ cache: emptyList<EvaluationItem>() }),
  actions: {
    getEvaluating: async () => singlePage(await api.fetchEvaluating()),
    refuse: api.refuseEvaluating,
  },
})

/** Evaluations of the user. */
export const useFeedback360AssessmentStore = defineStore('feedback360Assessment', {
  persist: ['cache'],
  state: () => ({
    cache: emptyList<EvaluationItem>(),
    results: {} as Results,
    surveyToStart: null as SurveyToStart | null,
  }),
  actions: {
    getAssessments: async () => singlePage(await api.fetchAssessments()),
    async getResults(ids: SurveyIds) {
      this.results[keyOf(ids)] = await api.fetchAssessmentResult(ids)
    },
    /** Whether a survey has begun, and its instructions. */
    async getSurvey(ids: SurveyIds) {
      const { started, startPageText } = await api.fetchSurvey(ids)
      return { started: Boolean(started), startPageText: startPageText ?? '' }
    },
    setSurveyStarted: api.startSurvey,
  },
})

/** Evaluations of the user's team. */
export const useFeedback360TeamStore = defineStore('feedback360Team', {
  state: () => ({
    users: emptyList<EvaluationItem>(),
    results: {} as Results,
  }),
  actions: {
    getTeam: async (term: string) => singlePage(await api.fetchTeam(term)),
    async getResults(ids: SurveyIds) {
      this.results[keyOf(ids)] = await api.fetchTeamResult(ids)
    },
  },
})

/** The evaluators of a person. */
export const useFeedback360EvaluatorsStore = defineStore('feedback360Evaluators', {
  /** By `evaluatorsKey`. Null: the portal has none. */
  state: () => ({ forms: {} as Record<string, EvaluatorsForm | null> }),
  actions: {
    async getEvaluationForm(query: EvaluatorsQuery) {
      this.forms[evaluatorsKey(query)] = await api.fetchEvaluatorsForm(query)
    },
    /** Resolves to whether the portal has accepted the list. */
    async save({ query, ...list }: { query: EvaluatorsQuery; evaluators: Id[]; head: Id | null }) {
      const before = () => formKey(this.forms[evaluatorsKey(query)])
      async function find(before: string) {
        const now = formKey(await api.fetchEvaluatorsForm(query))
        const isSaved = now !== before && now === listKey(list.head, list.evaluators)
        return isSaved ? { form: { valid: true } } : undefined
      }
      const ifUnanswered = checkSaved(find, { before, record: 'form' })
      return (await api.saveEvaluatorsForm(query, list, ifUnanswered)).valid === true
    },
    search: ({ query, ...search }: { query: EvaluatorsQuery; term: string; exclude: Id[] }) =>
      api.searchEvaluators(query, search),
  },
})

/** To compare lists of evaluators regardless of their order. */
const listKey = (head: Id | null | undefined, evaluators: readonly Id[]) =>
  [head ?? '', ...evaluators.map(String).sort()].join()
const formKey = (form?: EvaluatorsForm | null) =>
  form
    ? listKey(
        form.head?.id,
        form.evaluators.map(({ id }) => id),
      )
    : ''

export const evaluatorsKey = ({ assessmentId, userId, scheme, showCanceled }: EvaluatorsQuery) =>
  [surveyCacheKey(assessmentId, userId), scheme, showCanceled].join(' ')

/** All campaigns, for administrators. */
export const useFeedback360ManageStore = defineStore('feedback360Manage', {
  state: () => ({
    items: emptyList<ManageListItem>(),
    /** The open campaign; the fields below belong to it. */
    assessmentId: '',
    assessmentData: null as Assessment | null,
    users: emptyList<ManageUserRow>(),
    assessmentStatistics: null as ManageStatistics | null,
    results: {} as Results,
  }),
  actions: {
    getManage: async (term: string) => singlePage(await api.fetchManageAssessments(term)),
    /** Drops the data of another campaign. */
    open(assessmentId: Id) {
      if (sameId(this.assessmentId, assessmentId)) return
      this.assessmentId = String(assessmentId)
      this.assessmentData = null
      this.users = emptyList()
      this.assessmentStatistics = null
    },
    async getAssessment({ assessmentId, page }: { assessmentId: Id; page: number }) {
      const { users, pagination, ...assessment } = await api.fetchManageAssessment(
        assessmentId,
        page,
      )
      if (sameId(this.assessmentId, assessmentId)) this.assessmentData = assessment
      return { items: toArray(users), hasMore: hasMoreAfter(pagination) }
    },
    async getStatistics(assessmentId: Id) {
      const statistics = await api.fetchManageStatistics(assessmentId)
      if (sameId(this.assessmentId, assessmentId)) this.assessmentStatistics = statistics
    },
    async getResults(ids: SurveyIds) {
      this.results[keyOf(ids)] = await api.fetchManageResult(ids)
    },
    clearMarks: api.clearEvaluatorMarks,
  },
})

/** Updates the survey's row in the lists after it was submitted. */
export function markSubmitted(id: string): void {
  const rows = [
    { list: useFeedback360EvaluatingStore().cache, status: STATUS.COMPLETED },
    { list: useFeedback360AssessmentStore().cache, status: STATUS.IN_PROGRESS },
  ]
  for (const { list, status } of rows) {
    const row = list.items.find((item) => item.id === id)
    if (row?.assessment.status === 'in_progress') row.status = status
  }
}
