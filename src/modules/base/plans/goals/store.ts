import { defineStore } from 'pinia'
import { contentOf } from '@/core/drafts/content'
import { latest } from '@/core/latest'
import { checkSaved } from '@/core/offline/if-unanswered'
import { dropWaiting } from '@/core/offline/waiting'
import { toFormData } from '@/core/portal/form'
import { coerceTo, toArray, recordIn } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import type { PlansListType } from '../constants'
import type { WhosePlans } from '../person/store'
import { formOf, goalData as dataOf } from './form'
import {
  goals,
  noStats,
  putGoals,
  type GoalAnswer,
  type GoalPriority,
  type GoalStats,
  type GoalUnit,
} from './goal'

/** What is known of somebody's goals. */
interface PersonGoals {
  stats?: GoalStats
  /** The figures have moved since the page was opened, and say by how much. */
  showsChanges?: boolean
  lists: Partial<Record<PlansListType, Id[]>>
  /** How many count against the limit. */
  count: number
  /** Without one there is no limit; nobody creates goals before the first list has told it. */
  limit?: number | null
}

type GoalStep = WhosePlans & { goalId: Id }
type ResultStep = GoalStep & {
  /** The goal of a key result. */
  parentId?: Id
}

export interface GoalData {
  title: string
  value: string
  valueUnit: string
  priority: string
  /** As the language of the request writes a day. */
  deadlineAt: string
  keyResults: { title: string; value: string; valueUnit: string }[]
}

export interface GoalSaveResult {
  result: boolean
  item?: GoalAnswer
  form?: { errors?: Record<string, string[]> }
}

const fetchGoals = async (query: WhosePlans & { type: PlansListType }) => {
  type Answer = { items?: GoalAnswer[]; count: number; limit?: number | null }
  return (await portalHttpClient.get<Answer>('/api/v1/goals', { params: query })).data
}
/** The goal itself, or the one that a key result belongs to. */
const fetchGoal = async (goalId: Id) => {
  type Answer = { item: GoalAnswer }
  return (await portalHttpClient.get<Answer>(portalPath`/api/v1/goals/item/${goalId}`)).data.item
}

/** A list that was asked for before a later one, or before a goal was gone, brings it no news. */
const loads: Record<string, ReturnType<typeof latest>> = {}
const loadsOf = ({ userId = '' }: WhosePlans, type: PlansListType) =>
  (loads[`${userId}/${type}`] ??= latest())

export const usePlansGoalsStore = defineStore('plansGoals', {
  state: () => ({
    /** By the id in the page's address, as in the main store. */
    people: {} as Record<string, PersonGoals>,
    priorities: [] as GoalPriority[],
    units: [] as GoalUnit[],
  }),
  getters: {
    person:
      (state) =>
      ({ userId = '' }: WhosePlans): PersonGoals =>
        state.people[userId] ?? { lists: {}, count: 0, limit: 0 },
    isGoalsCreationDisabled() {
      return (whose: WhosePlans): boolean => {
        const { count, limit } = this.person(whose)
        return limit !== undefined && count >= (limit ?? 0)
      }
    },
  },
  actions: {
    put(whose: WhosePlans, fields: Partial<PersonGoals>) {
      this.people[whose.userId ?? ''] = { ...this.person(whose), ...fields }
    },
    async getUserStats({ userId, showChanges }: WhosePlans & { showChanges?: boolean }) {
      const { data } = await portalHttpClient.get<{ info: GoalStats }>('/api/v1/goals/info', {
        params: { userId },
      })
      this.put(
        { userId },
        { stats: coerceTo(noStats, data.info), ...(showChanges && { showsChanges: true }) },
      )
    },
    hideStatsChanges(whose: WhosePlans) {
      this.put(whose, { showsChanges: false })
    },
    /** The figures follow what has been done; without an answer they stay as they were. */
    followStats({ userId }: WhosePlans, showChanges: boolean) {
      this.getUserStats({ userId, showChanges }).catch(() => {})
    },
    async getUserGoals({ userId, type }: WhosePlans & { type: PlansListType }) {
      const isNewest = loadsOf({ userId }, type).start()
      const { items = [], count, limit } = await fetchGoals({ userId, type })
      if (!isNewest()) return
      const ids = putGoals(items.map((goal) => ({ ...goal, isCompleted: type === 'completed' })))
      const { lists } = this.person({ userId })
      this.put({ userId }, { lists: { ...lists, [type]: ids }, count, limit })
    },
    async getGoalsPriorities() {
      const { data } = await portalHttpClient.get<{ items: GoalPriority[] }>(
        '/api/v1/goals/priorities',
      )
      this.priorities = toArray(data.items)
    },
    async getGoalsUnits() {
      const { data } = await portalHttpClient.get<{ items: GoalUnit[] }>('/api/v1/goals/valueUnits')
      this.units = toArray(data.items)
    },

    /** Gone from every list, and no longer counted. */
    forget({ goalId, userId }: GoalStep) {
      const { lists, count } = this.person({ userId })
      for (const type of ['active', 'completed'] as const) {
        if (lists[type]) loadsOf({ userId }, type).drop()
      }
      const without = (ids?: Id[]) => ids?.filter((id) => !sameId(id, goalId))
      this.put(
        { userId },
        {
          lists: { active: without(lists.active), completed: without(lists.completed) },
          count: Math.max(0, count - 1),
        },
      )
    },
    async postStep(step: 'complete' | 'approve', goalId: Id, isDone: () => Promise<unknown>) {
      await portalHttpClient.post<object>(portalPath`/api/v1/goals/${goalId}/${step}`, undefined, {
        ifUnanswered: checkSaved(async () => ((await isDone()) ? {} : undefined), { isStep: true }),
      })
    },
    async finishGoal({ goalId, userId }: GoalStep) {
      await this.postStep('complete', goalId, async () => {
        const { items = [] } = await fetchGoals({ userId, type: 'active' })
        return !items.some(({ id }) => sameId(id, goalId))
      })
      this.forget({ goalId, userId })
      this.followStats({ userId }, true)
    },
    async approveGoal({ goalId, userId }: GoalStep) {
      await this.postStep('approve', goalId, async () => (await fetchGoal(goalId)).approvedById)
      // The goal is approved, whether or not the list comes anew.
      goals.put({ id: goalId, approvedById: useAuthStore().userId })
      this.followStats({ userId }, false)
      await this.getUserGoals({ userId, type: 'active' }).catch(() => {})
    },
    async deleteGoal({ goalId, parentId, userId }: ResultStep) {
      await portalHttpClient.post(portalPath`/api/v1/goals/${goalId}/delete`)
      dropWaiting(this.updateGoalProgress, (step) =>
        [step.goalId, step.parentId].some((id) => sameId(id, goalId)),
      )
      if (parentId === undefined) this.forget({ goalId, userId })
      else {
        const keyResults = goals.get(parentId)?.keyResults.filter((id) => !sameId(id, goalId))
        goals.put({ id: parentId, keyResults })
        // The goal's own progress follows from the key results that are left.
        this.getGoal(parentId).catch(() => {})
      }
      this.followStats({ userId }, true)
    },
    async getGoal(goalId: Id) {
      putGoals([await fetchGoal(goalId)])
    },
    async updateGoalProgress({
      goalId,
      parentId = goalId,
      userId,
      progress,
    }: ResultStep & { progress: number }) {
      const path = portalPath`/api/v1/goals/${goalId}/updateProgress`
      const { data } = await portalHttpClient.post<{ item?: GoalAnswer }>(
        path,
        toFormData({ value: progress }),
        { ifUnanswered: 'again' },
      )
      const goal = recordIn(data.item)
      if (goal) putGoals([goal])
      // A goal comes as far as its key results.
      if (!sameId(goal?.id, parentId)) this.getGoal(parentId).catch(() => {})
      this.followStats({ userId }, true)
    },

    async createGoal({
      goalData,
      userId,
    }: WhosePlans & { goalData: GoalData }): Promise<GoalSaveResult> {
      const listed = () => (this.person({ userId }).lists.active ?? []).map(String)
      const load = () => this.getUserGoals({ userId, type: 'active' })
      const before = async () => {
        if (!this.person({ userId }).lists.active) await load()
        return listed()
      }
      const find = async (before: string[]): Promise<GoalSaveResult | undefined> => {
        await load()
        const isThere = listed().some(
          (id) => !before.includes(id) && goals.get(id)?.title === goalData.title,
        )
        return isThere ? { result: true } : undefined
      }
      const { data } = await portalHttpClient.post<GoalSaveResult>(
        '/api/v1/goals/create',
        toFormData(goalData, { removeFalsyData: true }),
        { params: { userId }, result: 'unchecked', ifUnanswered: checkSaved(find, { before }) },
      )
      if (data.result) this.followStats({ userId }, false)
      return data
    },
    async editGoal({ goalData, goalId, userId }: GoalStep & { goalData: GoalData }) {
      const find = async (): Promise<GoalSaveResult | undefined> => {
        await this.getGoal(goalId)
        const isThere = contentOf(dataOf(formOf(goals.get(goalId)))) === contentOf(goalData)
        return isThere ? { result: true } : undefined
      }
      const { data } = await portalHttpClient.post<GoalSaveResult>(
        portalPath`/api/v1/goals/${goalId}/edit`,
        toFormData(goalData),
        { result: 'unchecked', ifUnanswered: checkSaved(find) },
      )
      if (!data.result) return data
      const goal = recordIn(data.item)
      if (goal) putGoals([goal])
      else await this.getGoal(goalId).catch(() => {})
      this.followStats({ userId }, true)
      return data
    },
  },
})
