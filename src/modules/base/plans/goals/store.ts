import { defineStore } from 'pinia'
import { contentOf } from '@/core/drafts/content'
import { latest } from '@/core/latest'
import { checkSaved } from '@/core/offline/if-unanswered'
import { dropWaiting, waitingRequests } from '@/core/offline/waiting'
import { toFormData } from '@/core/portal/form'
import { coerceTo, toArray, recordIn } from '@/core/portal/answer'
import { portalHttpClient, portalPath, RequestError } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'
import { sameId, type Id } from '@/core/store/entities'
import type { PlansListType } from '../constants'
import { latestLists, type PlansList } from '../latest-lists'
import type { PlansOwner } from '../person/store'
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

interface PersonGoals {
  stats?: GoalStats
  /** The statistics show the last change: the user has made one since the page was opened. */
  showsChanges?: boolean
  lists: Partial<Record<PlansListType, Id[]>>
  /** The user has created a goal, which isn't approved yet: the active list opens the section of such goals. */
  hasNewGoal?: boolean
  /** The number of goals that count towards the limit. */
  count: number
  /** Comes with the lists, 0 before. Undefined: no limit; null: no goals can be created. */
  limit?: number | null
}

type GoalRef = PlansOwner & { goalId: Id }
type GoalOrResultRef = GoalRef & {
  /** The goal of a key result. */
  parentId?: Id
}

export interface GoalData {
  title: string
  value: string
  valueUnit: string
  priority: string
  /** In the date format of the request's language. */
  deadlineAt: string
  keyResults: { title: string; value: string; valueUnit: string }[]
}

export interface GoalSaveResult {
  result: boolean
  item?: GoalAnswer
  form?: { errors?: Record<string, string[]> }
}

const fetchGoals = async (query: PlansList) => {
  type Answer = { items?: GoalAnswer[]; count: number; limit?: number | null }
  return (await portalHttpClient.get<Answer>('/api/v1/goals', { params: query })).data
}
/** The id of a key result gives its goal. */
const fetchGoal = async (goalId: Id) => {
  type Answer = { item: GoalAnswer }
  return (await portalHttpClient.get<Answer>(portalPath`/api/v1/goals/item/${goalId}`)).data.item
}

const loadsOf = latestLists()
const newestStats = latest()

export const usePlansGoalsStore = defineStore('plansGoals', {
  state: () => ({
    /** By the user id in the page's address; '' is the user. */
    people: {} as Record<string, PersonGoals>,
    priorities: [] as GoalPriority[],
    units: [] as GoalUnit[],
  }),
  getters: {
    person:
      (state) =>
      ({ userId = '' }: PlansOwner): PersonGoals =>
        state.people[userId] ?? { lists: {}, count: 0, limit: 0 },
    isGoalsCreationDisabled() {
      return (owner: PlansOwner): boolean => {
        const { count, limit } = this.person(owner)
        return limit !== undefined && count >= (limit ?? 0)
      }
    },
  },
  actions: {
    put(owner: PlansOwner, fields: Partial<PersonGoals>) {
      this.people[owner.userId ?? ''] = { ...this.person(owner), ...fields }
    },
    async getUserStats({ userId, showChanges }: PlansOwner & { showChanges?: boolean }) {
      const isNewest = newestStats.start()
      const { data } = await portalHttpClient.get<{ info: GoalStats }>('/api/v1/goals/info', {
        params: { userId },
      })
      // Each change asks for them.
      if (!isNewest()) return
      this.put(
        { userId },
        { stats: coerceTo(noStats, data.info), ...(showChanges && { showsChanges: true }) },
      )
    },
    hideStatsChanges(owner: PlansOwner) {
      this.put(owner, { showsChanges: false })
    },
    /** Updates the statistics after a change; a failure leaves them as they were. */
    refreshStats({ userId }: PlansOwner, showChanges: boolean) {
      this.getUserStats({ userId, showChanges }).catch(() => {})
    },
    async getUserGoals({ userId, type }: PlansList) {
      const isNewest = loadsOf({ userId, type }).start()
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

    removeFromLists({ goalId, userId }: GoalRef) {
      const { lists, count } = this.person({ userId })
      for (const type of ['active', 'completed'] as const) {
        if (lists[type]) loadsOf({ userId, type }).drop()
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
    async finishGoal({ goalId, userId }: GoalRef) {
      // The portal may take no progress of a completed goal. The queue keeps the order of the goal's own writes, but
      // not of its key results'.
      if (
        waitingRequests(this.updateGoalProgress).some(({ query }) => sameId(query.parentId, goalId))
      )
        throw new RequestError('Its progress has no answer yet')
      await this.postStep('complete', goalId, async () => {
        const { items = [] } = await fetchGoals({ userId, type: 'active' })
        return !items.some(({ id }) => sameId(id, goalId))
      })
      this.removeFromLists({ goalId, userId })
      this.refreshStats({ userId }, true)
      // The user may have opened the completed goals meanwhile.
      if (this.person({ userId }).lists.completed)
        this.getUserGoals({ userId, type: 'completed' }).catch(() => {})
    },
    async approveGoal({ goalId, userId }: GoalRef) {
      await this.postStep('approve', goalId, async () => (await fetchGoal(goalId)).approvedById)
      // The goal is approved even if reloading the list fails.
      goals.put({ id: goalId, approvedById: useAuthStore().userId })
      this.refreshStats({ userId }, false)
      await this.getUserGoals({ userId, type: 'active' }).catch(() => {})
    },
    async deleteGoal({ goalId, parentId, userId }: GoalOrResultRef) {
      await portalHttpClient.post(portalPath`/api/v1/goals/${goalId}/delete`)
      dropWaiting(this.updateGoalProgress, (change) =>
        [change.goalId, change.parentId].some((id) => sameId(id, goalId)),
      )
      if (parentId === undefined) this.removeFromLists({ goalId, userId })
      else {
        const keyResults = goals.get(parentId)?.keyResults.filter((id) => !sameId(id, goalId))
        goals.put({ id: parentId, keyResults })
        // The portal computes the goal's progress from the remaining key results.
        this.getGoal(parentId).catch(() => {})
      }
      this.refreshStats({ userId }, true)
    },
    async getGoal(goalId: Id) {
      putGoals([await fetchGoal(goalId)])
    },
    async updateGoalProgress({
      goalId,
      parentId = goalId,
      userId,
      progress,
    }: GoalOrResultRef & { progress: number }) {
      const path = portalPath`/api/v1/goals/${goalId}/updateProgress`
      const { data } = await portalHttpClient.post<{ item?: GoalAnswer }>(
        path,
        toFormData({ value: progress }),
        { ifUnanswered: 'again' },
      )
      const goal = recordIn(data.item)
      if (goal) putGoals([goal])
      // The portal computes a goal's progress from its key results.
      if (!sameId(goal?.id, parentId)) this.getGoal(parentId).catch(() => {})
      this.refreshStats({ userId }, true)
    },

    async createGoal({
      goalData,
      userId,
    }: PlansOwner & { goalData: GoalData }): Promise<GoalSaveResult> {
      const listed = () => (this.person({ userId }).lists.active ?? []).map(String)
      const load = () => this.getUserGoals({ userId, type: 'active' })
      const before = async () => {
        if (!this.person({ userId }).lists.active) await load()
        return listed()
      }
      const find = async (before: string[]): Promise<GoalSaveResult | undefined> => {
        await load()
        const isSaved = listed().some(
          (id) => !before.includes(id) && goals.get(id)?.title === goalData.title,
        )
        return isSaved ? { result: true } : undefined
      }
      const { data } = await portalHttpClient.post<GoalSaveResult>(
        '/api/v1/goals/create',
        toFormData(goalData, { removeFalsyData: true }),
        { params: { userId }, result: 'unchecked', ifUnanswered: checkSaved(find, { before }) },
      )
      if (!data.result) return data
      this.put({ userId }, { hasNewGoal: true })
      this.refreshStats({ userId }, false)
      return data
    },
    async editGoal({ goalData, goalId, userId }: GoalRef & { goalData: GoalData }) {
      const find = async (): Promise<GoalSaveResult | undefined> => {
        await this.getGoal(goalId)
        const isSaved = contentOf(dataOf(formOf(goals.get(goalId)))) === contentOf(goalData)
        return isSaved ? { result: true } : undefined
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
      this.refreshStats({ userId }, true)
      return data
    },
  },
})
