import { defineStore } from 'pinia'
import { serialQueue } from '@/core/serial-queue'
import { checkSaved } from '@/core/offline/if-unanswered'
import { isRetryable, OfflineError } from '@/core/offline/offline-error'
import { hasSameWords } from '@/core/offline/same-words'
import { replayQueue } from '@/core/offline/replay'
import { waitingRequests } from '@/core/offline/waiting'
import { recordIn } from '@/core/portal/answer'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { sameId, type Id } from '@/core/store/entities'
import { t } from '@/core/texts'
import type { PlansListType } from '../constants'
import { latestLists, type PlansList } from '../latest-lists'
import { usePlansMainStore, type PlansOwner } from '../person/store'
import { readPlan, type DevelopmentPlan } from './plan'

export interface DevelopmentPlansConfig {
  /** All three are HTML. */
  planRules?: string
  seventyTwentyTenModel?: string
  goalsRules?: string
}

type PlanRef = PlansOwner & { planId: Id }
type GoalRef = PlansOwner & { goalId: Id }

/** The answer to a change: the whole plan. */
interface PlanAnswer {
  item?: DevelopmentPlan
}

async function change(path: string, form?: object): Promise<PlanAnswer> {
  const { data } = await portalHttpClient.post<PlanAnswer>(path, form && toFormData(form), {
    ifUnanswered: 'again',
  })
  return data
}
function planIn({ item }: PlanAnswer): DevelopmentPlan | undefined {
  const plan = recordIn(item)
  return plan && readPlan(plan)
}

const loadsOf = latestLists()

/** Changes of a person's plan go one by one, so that the last answer contains them all. */
const writes: Record<string, ReturnType<typeof serialQueue>> = {}

export const usePlansPlansStore = defineStore('plansPlans', {
  state: () => ({
    /** By the user id in the page's address; '' is the user. A list is undefined while loading. */
    people: {} as Record<string, Partial<Record<PlansListType, DevelopmentPlan[]>>>,
    /** Undefined while loading. */
    config: undefined as DevelopmentPlansConfig | undefined,
  }),
  getters: {
    plans:
      (state) =>
      ({ userId = '', type }: PlansList) =>
        state.people[userId]?.[type],
  },
  actions: {
    put({ userId = '', type }: PlansList, plans: DevelopmentPlan[]) {
      loadsOf({ userId, type }).drop()
      this.people[userId] = { ...this.people[userId], [type]: plans }
    },
    async getUserPlans({ type, userId }: PlansList) {
      const isNewest = loadsOf({ type, userId }).start()
      const { data } = await portalHttpClient.get<{ items?: DevelopmentPlan[] }>(
        '/api/v1/development_plan',
        { params: { userId, type } },
      )
      const plans = (data.items ?? []).map(readPlan)
      if (isNewest()) this.put({ type, userId }, plans)
      return plans
    },
    /** After the editor has changed a plan, the lists are loaded again. */
    forget(userId = '') {
      delete this.people[userId]
    },
    removeFromLists({ planId, userId = '' }: PlanRef) {
      for (const type of ['active', 'completed'] as const) {
        const plans = this.people[userId]?.[type]?.filter(({ id }) => !sameId(id, planId))
        if (plans) this.put({ userId, type }, plans)
      }
    },
    async changeActive({ userId }: PlansOwner, run: () => Promise<PlanAnswer>) {
      const refetch = () => this.getUserPlans({ type: 'active', userId }).catch(() => {})
      const answer = await (writes[userId ?? ''] ??= serialQueue())(run).catch((error: unknown) => {
        // The plan may have been completed or deleted by someone else.
        if (!isRetryable(error)) void refetch()
        throw error
      })
      const plan = planIn(answer)
      if (plan) this.put({ userId, type: 'active' }, [plan])
      else await refetch()
    },
    /** The portal may refuse a repeated step. If an answer is lost, `isDone` checks the plan instead. */
    async postStep(
      name: 'sendForApprove' | 'approve' | 'complete',
      { planId, userId }: PlanRef,
      isDone: (plan: DevelopmentPlan) => unknown,
      form?: object,
    ) {
      const path = portalPath`/api/v1/development_plan/${planId}/${name}`
      const find = async () => {
        const type = name === 'complete' ? 'completed' : 'active'
        const plans = await this.getUserPlans({ type, userId })
        const item = plans.find(({ id }) => sameId(id, planId))
        return item && isDone(item) ? { item } : undefined
      }
      const { data } = await portalHttpClient.post<PlanAnswer>(path, form && toFormData(form), {
        result: 'required',
        ifUnanswered: checkSaved(find, { isStep: true }),
      })
      return data
    },
    /** Updates the person's progress after a change; a failure leaves it as it was. */
    refreshProgress({ userId }: PlansOwner) {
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
      // The portal takes no progress of a completed plan.
      await replayQueue(this.$id)
      if (waitingRequests(this.updateUserPlan).some(({ query }) => query.userId === step.userId))
        throw new OfflineError(t('errors.no_answer.subtitle'), false)
      const plan = planIn(await this.postStep('complete', step, isDone, form))
      const completed = this.plans({ type: 'completed', userId: step.userId }) ?? []
      const others = completed.filter(({ id }) => !sameId(id, step.planId))
      if (plan) this.put({ userId: step.userId, type: 'completed' }, [plan, ...others])
      this.put({ userId: step.userId, type: 'active' }, [])
      this.refreshProgress(step)
    },
    async updateUserPlan({ id, value, ...owner }: PlansOwner & { id: Id; value: number }) {
      const path = portalPath`/api/v1/development_plan/action/${id}/updateProgress`
      await this.changeActive(owner, () => change(path, { id, progress: value }))
      this.refreshProgress(owner)
    },

    /** Adds the user's comment or replaces its text. */
    postPlanGoalComment({ goalId, text, ...owner }: GoalRef & { text: string }) {
      const path = portalPath`/api/v1/development_plan/goal/${goalId}/comment`
      return this.changeActive(owner, () => change(path, { id: goalId, text }))
    },
    deletePlanGoalComment({ goalId, ...owner }: GoalRef) {
      const path = portalPath`/api/v1/development_plan/goal/${goalId}/deleteComment`
      return this.changeActive(owner, () => change(path))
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
