import { defineStore } from 'pinia'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { WhosePlans } from '../person/store'
import type { CompetencyTag } from '../plans/plan'
import type { PlanData } from './form'

async function post(path: string, body: FormData | string, params?: WhosePlans) {
  const { data } = await portalHttpClient.post<{ result: boolean }>(path, body, { params })
  if (!data.result) throw new Error('The portal has not taken the plan')
}

/** Writes whole plans; whoever shows them asks for them anew. */
export const usePlansModifyStore = defineStore('plansModify', {
  state: () => ({ competencies: [] as CompetencyTag[] }),
  actions: {
    async getCompetencies() {
      const { data } = await portalHttpClient.get<{ items: CompetencyTag[] }>(
        '/api/v1/tags/competencies',
      )
      this.competencies = data.items
    },
    async createPlan({ planData, userId }: WhosePlans & { planData: PlanData }) {
      await post('/api/v1/development_plan/create', toFormData(planData), { userId })
    },
    async editPlan({ planData, planId }: { planData: PlanData; planId: Id }) {
      await post(portalPath`/api/v1/development_plan/${planId}/edit`, toFormData(planData))
    },
    async deletePlan({ planId }: { planId: Id }) {
      await post(portalPath`/api/v1/development_plan/${planId}/delete`, String(planId))
    },
  },
})
