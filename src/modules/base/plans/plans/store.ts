import { defineStore } from 'pinia'
import { inTurn } from '@/core/in-turn'
import { recordIn } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { PlansListType } from '../constants'
import { usePlansMainStore, type WhosePlans } from '../person/store'
import { readPlan, type DevelopmentPlan } from './plan'

export interface DevelopmentPlansConfig {
  /** HTML, as are the others: how to make a plan, what 70-20-10 means, how to set a goal. */
  planRules?: string
  seventyTwentyTenModel?: string
  goalsRules?: string
}

type PlanStep = WhosePlans & { planId: Id }
type GoalStep = WhosePlans & { goalId: Id }

/** The portal sends the changed plan along, whole. */
async function change(path: string, form?: object): Promise<DevelopmentPlan | undefined> {
  const { data } = await portalHttpClient.post<{ item?: DevelopmentPlan }>(
    path,
    form && toFormData(form),
    { isRepeatable: true },
  )
  const item = recordIn(data.item)
  return item && readPlan(item)
}

/** Every answer holds a whole list: one that was asked for before the shown one came brings it no news. */
const shown = new Map<string, number>()
let count = 0

/** Of two writes to one person's plan the later answer holds both. */
const writes: Record<string, ReturnType<typeof inTurn>> = {}

export const usePlansPlansStore = defineStore('plansPlans', {
  state: () => ({
    /** By the id in the page's address, as in the main store; a list is missing until it has come. */
    people: {} as Record<string, Partial<Record<PlansListType, DevelopmentPlan[]>>>,
    config: {} as DevelopmentPlansConfig,
  }),
  getters: {
    plans:
      (state) =>
      ({ userId = '', type }: WhosePlans & { type: PlansListType }) =>
        state.people[userId]?.[type],
  },
  actions: {
    /** Begins a read, or takes the answer of a write; the function returned takes its list. */
    expect(type: PlansListType, userId = '') {
      const turn = (count += 1)
      return (plans: DevelopmentPlan[]) => {
        const key = `${userId}/${type}`
        if ((shown.get(key) ?? 0) > turn) return
        shown.set(key, turn)
        this.people[userId] = { ...this.people[userId], [type]: plans }
      }
    },
    async getUserPlans({ type, userId }: WhosePlans & { type: PlansListType }) {
      const take = this.expect(type, userId)
      const { data } = await portalHttpClient.get<{ items?: DevelopmentPlan[] }>(
        '/api/v1/development_plan',
        { params: { userId, type } },
      )
      take((data.items ?? []).map(readPlan))
    },
    /** The lists come anew: the editor has changed them on the portal. */
    forget(userId = '') {
      delete this.people[userId]
    },
    /** Gone from every list. */
    drop({ planId, userId = '' }: PlanStep) {
      for (const type of ['active', 'completed'] as const) {
        const plans = this.people[userId]?.[type]
        if (plans) this.expect(type, userId)(plans.filter(({ id }) => id !== planId))
      }
    },
    async changeActive({ userId = '' }: WhosePlans, path: string, form?: object) {
      const plan = await (writes[userId] ??= inTurn())(() => change(path, form))
      if (plan) this.expect('active', userId)([plan])
      else await this.getUserPlans({ type: 'active', userId: userId || undefined }).catch(() => {})
    },
    /** How far a person has come follows from the plans; without an answer the former figure stays. */
    followProgress({ userId }: WhosePlans) {
      usePlansMainStore()
        .getUserProgress({ userId })
        .catch(() => {})
    },

    sendPlanToApprove({ planId, ...whose }: PlanStep) {
      return this.changeActive(whose, portalPath`/api/v1/development_plan/${planId}/sendForApprove`)
    },
    approveUserPlan({ planId, ...whose }: PlanStep) {
      return this.changeActive(whose, portalPath`/api/v1/development_plan/${planId}/approve`)
    },
    async completeUserPlan({
      planId,
      resultComment,
      ...whose
    }: PlanStep & { resultComment: string }) {
      const plan = await change(portalPath`/api/v1/development_plan/${planId}/complete`, {
        id: planId,
        resultComment,
      })
      const { completed = [] } = this.people[whose.userId ?? ''] ?? {}
      if (plan) this.expect('completed', whose.userId)([plan, ...completed])
      this.expect('active', whose.userId)([])
      this.followProgress(whose)
    },
    async updateUserPlan({ id, value, ...whose }: WhosePlans & { id: Id; value: number }) {
      await this.changeActive(
        whose,
        portalPath`/api/v1/development_plan/action/${id}/updateProgress`,
        { id, progress: value },
      )
      this.followProgress(whose)
    },

    /** A new comment, or another text for the one that the user has written. */
    postPlanGoalComment({ goalId, text, ...whose }: GoalStep & { text: string }) {
      return this.changeActive(whose, portalPath`/api/v1/development_plan/goal/${goalId}/comment`, {
        id: goalId,
        text,
      })
    },
    deletePlanGoalComment({ goalId, ...whose }: GoalStep) {
      return this.changeActive(
        whose,
        portalPath`/api/v1/development_plan/goal/${goalId}/deleteComment`,
      )
    },

    async getPlansRules() {
      const { data } = await portalHttpClient.get<DevelopmentPlansConfig>(
        '/api/v1/development_plan/config',
      )
      this.config = data
    },
  },
})
