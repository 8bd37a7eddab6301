import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toArray } from '@/core/portal/answer'
import { sameId, type Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, markRead, type Page } from '@/patterns/lists/paged'
import * as api from './api'
import { STATUS, surveyCacheKey, type Assessment, type EvaluationItem } from './assessment'
import type { EvaluatorsForm, EvaluatorsOf } from './evaluators'
import type { ManageListItem, ManageStatistics, ManageUserRow } from './manage'
import type { AssessmentResult } from './results'
import { feedback360RouteName, tabKeys } from './routes'
import type { SurveyOf } from './survey'

/** A record with the ids that it was asked for: under another address it is nobody's. */
export interface Held<Record> {
  id: string
  record: Record
}

interface AssessmentTab {
  /** The name of its page. */
  id: string
  title: string
}

const held = <Record>({ assessmentId, userId }: SurveyOf, record: Record): Held<Record> => ({
  id: surveyCacheKey(assessmentId, userId),
  record,
})

const wholeList = <Item>(items: Item[]): Page<Item> => ({ items, hasMore: false })

/** What all pages of the module share. */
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
      markRead(this.cache.tabs)
      return this.cache.tabs
    },
    async getRules() {
      return (this.rules = await api.fetchRules())
    },
  },
})

/** The colleagues whom the person evaluates. */
export const useFeedback360EvaluatingStore = defineStore('feedback360Evaluating', {
  persist: ['cache'],
  state: () => ({ cache: emptyList<EvaluationItem>() }),
  actions: {
    getEvaluating: async () => wholeList(await api.fetchEvaluating()),
    refuse: api.refuseEvaluating,
  },
})

/** The person's own evaluations. */
export const useFeedback360AssessmentStore = defineStore('feedback360Assessment', {
  persist: ['cache'],
  state: () => ({
    cache: emptyList<EvaluationItem>(),
    assessmentResult: null as Held<AssessmentResult> | null,
  }),
  actions: {
    getAssessments: async () => wholeList(await api.fetchAssessments()),
    async getResults(of: SurveyOf) {
      this.assessmentResult = held(of, await api.fetchAssessmentResult(of))
    },
    /** Whether a survey has begun, and what is to be read before it does. */
    async getSurvey(of: SurveyOf) {
      const { started, startPageText } = await api.fetchSurvey(of)
      return { started: Boolean(started), startPageText: startPageText ?? '' }
    },
    setSurveyStarted: api.startSurvey,
  },
})

/** Those whom the person leads. */
export const useFeedback360TeamStore = defineStore('feedback360Team', {
  state: () => ({
    users: emptyList<EvaluationItem>(),
    assessmentResult: null as Held<AssessmentResult> | null,
  }),
  actions: {
    getTeam: async (term: string) => wholeList(await api.fetchTeam(term)),
    async getResults(of: SurveyOf) {
      this.assessmentResult = held(of, await api.fetchTeamResult(of))
    },
  },
})

/** Who evaluates somebody. */
export const useFeedback360EvaluatorsStore = defineStore('feedback360Evaluators', {
  state: () => ({ assessmentForm: null as Held<EvaluatorsForm | null> | null }),
  actions: {
    async getEvaluationForm(of: EvaluatorsOf) {
      this.assessmentForm = { id: evaluatorsKey(of), record: await api.fetchEvaluatorsForm(of) }
    },
    /** Whether the portal has taken the list. */
    async save({ of, ...list }: { of: EvaluatorsOf; evaluators: Id[]; head: Id | null }) {
      const before = () => formKey(this.assessmentForm?.record)
      async function find(before: string) {
        const now = formKey(await api.fetchEvaluatorsForm(of))
        const isIt = now === listKey(list.head, list.evaluators)
        return isIt && now !== before ? { form: { valid: true } } : undefined
      }
      const ifUnanswered = checkSaved(find, { before, record: 'form' })
      return (await api.saveEvaluatorsForm(of, list, ifUnanswered)).valid === true
    },
    search: ({ of, ...search }: { of: EvaluatorsOf; term: string; exclude: Id[] }) =>
      api.searchEvaluators(of, search),
  },
})

/** A list of evaluators as text to compare, in whichever order the portal tells them. */
const listKey = (head: Id | null | undefined, evaluators: readonly Id[]) =>
  [head ?? '', ...evaluators.map(String).sort()].join()
const formKey = (form?: EvaluatorsForm | null) =>
  form
    ? listKey(
        form.head?.id,
        form.evaluators.map(({ id }) => id),
      )
    : ''

export const evaluatorsKey = ({ assessmentId, userId, scheme, showCanceled }: EvaluatorsOf) =>
  [surveyCacheKey(assessmentId, userId), scheme, showCanceled].join(' ')

/** What administrators see of all campaigns. */
export const useFeedback360ManageStore = defineStore('feedback360Manage', {
  state: () => ({
    items: emptyList<ManageListItem>(),
    /** The campaign that is open, what is known of it and the people loaded so far. */
    assessmentId: '',
    assessmentData: null as Assessment | null,
    users: emptyList<ManageUserRow>(),
    assessmentStatistics: null as ManageStatistics | null,
    assessmentResult: null as Held<AssessmentResult> | null,
  }),
  actions: {
    getManage: async (term: string) => wholeList(await api.fetchManageAssessments(term)),
    /** What is known of another campaign doesn't count for this one. */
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
    async getResults(of: SurveyOf) {
      this.assessmentResult = held(of, await api.fetchManageResult(of))
    },
    clearMarks: api.clearEvaluatorMarks,
  },
})

/** A survey was handed in: its row says so before the lists are loaded anew. */
export function markHandedIn(id: string): void {
  const rows = [
    { list: useFeedback360EvaluatingStore().cache, status: STATUS.COMPLETED },
    { list: useFeedback360AssessmentStore().cache, status: STATUS.IN_PROGRESS },
  ]
  for (const { list, status } of rows) {
    const row = list.items.find((item) => item.id === id)
    if (row?.assessment.status === 'in_progress') row.status = status
  }
}
