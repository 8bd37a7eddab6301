import { defineStore } from 'pinia'
import { serialQueue } from '@/core/serial-queue'
import { checkSaved } from '@/core/offline/if-unanswered'
import { isRetryable } from '@/core/offline/offline-error'
import { hasSameWords } from '@/core/offline/same-words'
import { dropWaiting } from '@/core/offline/waiting'
import { recordIn } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import type { PlansListType } from '../constants'
import { usePlansMainStore, type WhosePlans } from '../person/store'
import { readPlan, type DevelopmentPlan } from './plan'

export interface DevelopmentPlansConfig {
  /** HTML, as are the others: how to make a plan, what 70-20-10 means, how to set a goal. */
  planRules?: string
  seventyTwentyTenModel?: string
  goalsRules?: string
}

type PlanRef = WhosePlans & { planId: Id }
type GoalStep = WhosePlans & { goalId: Id }

/** The portal sends the changed plan along, whole. */
interface Changed {
  item?: DevelopmentPlan
}

async function change(path: string, form?: object): Promise<Changed> {
  const { data } = await portalHttpClient.post<Changed>(path, form && toFormData(form), {
    ifUnanswered: 'again',
  })
  return data
}
function planIn({ item }: Changed): DevelopmentPlan | undefined {
  const plan = recordIn(item)
  return plan && readPlan(plan)
}

/** Every answer holds a whole list: one that was asked for before the shown one came brings it no news. */
const shown = new Map<string, number>()
let count = 0

/** Of two writes to one person's plan the later answer holds both. */
const writes: Record<string, ReturnType<typeof serialQueue>> = {}

export const usePlansPlansStore = defineStore('plansPlans', {
  state: () => ({
    /** By the id in the page's address, as in the main store; a list is missing until it has come. */
    people: {} as Record<string, Partial<Record<PlansListType, DevelopmentPlan[]>>>,
    /** Undefined while it is still to come. */
    config: undefined as DevelopmentPlansConfig | undefined,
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
    drop({ planId, userId = '' }: PlanRef) {
      for (const type of ['active', 'completed'] as const) {
        const plans = this.people[userId]?.[type]
        if (plans) this.expect(type, userId)(plans.filter(({ id }) => !sameId(id, planId)))
      }
    },
    async changeActive({ userId }: WhosePlans, run: () => Promise<Changed>) {
      const refetch = () => this.getUserPlans({ type: 'active', userId }).catch(() => {})
      const answer = await (writes[userId ?? ''] ??= serialQueue())(run).catch((error: unknown) => {
        // Somebody may have completed or deleted the plan: it no longer stands there.
        if (!isRetryable(error)) void refetch()
        throw error
      })
      const plan = planIn(answer)
      if (plan) this.expect('active', userId)([plan])
      else await refetch()
    },
    /** The portal may refuse a second one: without an answer the plan in its list tells whether it `isDone`. */
    async postStep(
      name: 'sendForApprove' | 'approve' | 'complete',
      { planId, userId }: PlanRef,
      isDone: (plan: DevelopmentPlan) => unknown,
      form?: object,
    ) {
      const path = portalPath`/api/v1/development_plan/${planId}/${name}`
      const find = async () => {
        const list = { type: name === 'complete' ? 'completed' : 'active', userId } as const
        await this.getUserPlans(list)
        const item = this.plans(list)?.find(({ id }) => sameId(id, planId))
        return item && isDone(item) ? { item } : undefined
      }
      const { data } = await portalHttpClient.post<Changed>(path, form && toFormData(form), {
        result: 'required',
        ifUnanswered: checkSaved(find, { isStep: true }),
      })
      return data
    },
    /** How far a person has come follows from the plans; without an answer the former figure stays. */
    followProgress({ userId }: WhosePlans) {
      usePlansMainStore()
        .getUserProgress({ userId })
        .catch(() => {})
    },

    sendPlanToApprove(step: PlanRef) {
      return this.changeActive(step, () =>
        this.postStep('sendForApprove', step, ({ sentForApproveAt }) => sentForApproveAt),
      )
    },
    approveUserPlan(step: PlanRef) {
      return this.changeActive(step, () =>
        this.postStep('approve', step, ({ approvedAt }) => approvedAt),
      )
    },
    async completeUserPlan({ resultComment, ...step }: PlanRef & { resultComment: string }) {
      const isDone = (plan: DevelopmentPlan) => hasSameWords(plan.resultComment, resultComment)
      const form = { id: step.planId, resultComment }
      const plan = planIn(await this.postStep('complete', step, isDone, form))
      dropWaiting(this.updateUserPlan, ({ userId }) => userId === step.userId)
      const completed = this.plans({ type: 'completed', userId: step.userId }) ?? []
      const others = completed.filter(({ id }) => !sameId(id, step.planId))
      if (plan) this.expect('completed', step.userId)([plan, ...others])
      this.expect('active', step.userId)([])
      this.followProgress(step)
    },
    async updateUserPlan({ id, value, ...whose }: WhosePlans & { id: Id; value: number }) {
      const path = portalPath`/api/v1/development_plan/action/${id}/updateProgress`
      await this.changeActive(whose, () => change(path, { id, progress: value }))
      this.followProgress(whose)
    },

    /** A new comment, or another text for the one that the user has written. */
    postPlanGoalComment({ goalId, text, ...whose }: GoalStep & { text: string }) {
      const path = portalPath`/api/v1/development_plan/goal/${goalId}/comment`
      return this.changeActive(whose, () => change(path, { id: goalId, text }))
    },
    deletePlanGoalComment({ goalId, ...whose }: GoalStep) {
      const path = portalPath`/api/v1/development_plan/goal/${goalId}/deleteComment`
      return this.changeActive(whose, () => change(path))
    },

    async getPlansRules() {
      try {
        const { data } = await portalHttpClient.get<DevelopmentPlansConfig>(
          '/api/v1/development_plan/config',
        )
        this.config = data
      } finally {
        this.config ??= {}
      }
    },
  },
})
