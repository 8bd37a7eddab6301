import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toFormData } from '@/core/portal/form'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { WhosePlans } from '../person/store'
import type { CompetencyTag } from '../plans/plan'
import type { PlanData } from './form'

/** Writes whole plans; whoever shows them asks for them anew. */
export const usePlansModifyStore = defineStore('plansModify', {
  state: () => ({
    /** Undefined while they are still to come. */
    competencies: undefined as CompetencyTag[] | undefined,
  }),
  actions: {
    async getCompetencies() {
      try {
        const { data } = await portalHttpClient.get<{ items: CompetencyTag[] }>(
          '/api/v1/tags/competencies',
        )
        this.competencies = toArray(data.items)
      } finally {
        this.competencies ??= []
      }
    },
    async createPlan({ planData, userId }: WhosePlans & { planData: PlanData }) {
      // Nobody has two active plans.
      async function find() {
        const { data } = await portalHttpClient.get<{ items?: { title: string }[] }>(
          '/api/v1/development_plan',
          { params: { userId, type: 'active' } },
        )
        const isThere = data.items?.some(({ title }) => title === planData.title)
        return isThere ? { result: true } : undefined
      }
      await portalHttpClient.post<{ result?: boolean }>(
        '/api/v1/development_plan/create',
        toFormData(planData),
        { params: { userId }, ifUnanswered: checkSaved(find, { record: 'result' }) },
      )
    },
    async editPlan({ planData, planId }: { planData: PlanData; planId: Id }) {
      await portalHttpClient.post(
        portalPath`/api/v1/development_plan/${planId}/edit`,
        toFormData(planData),
        { result: 'required' },
      )
    },
    async deletePlan({ planId }: { planId: Id }) {
      await portalHttpClient.post(
        portalPath`/api/v1/development_plan/${planId}/delete`,
        String(planId),
        { result: 'required' },
      )
    },
  },
})
