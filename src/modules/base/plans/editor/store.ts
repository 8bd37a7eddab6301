import { defineStore } from 'pinia'
import { sendOnce } from '@/core/offline/send-once'
import { toFormData } from '@/core/portal/form'
import { listOf } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { WhosePlans } from '../person/store'
import type { CompetencyTag } from '../plans/plan'
import type { PlanData } from './form'

/** Writes whole plans; whoever shows them asks for them anew. */
export const usePlansModifyStore = defineStore('plansModify', {
  state: () => ({ competencies: [] as CompetencyTag[] }),
  actions: {
    async getCompetencies() {
      const { data } = await portalHttpClient.get<{ items: CompetencyTag[] }>(
        '/api/v1/tags/competencies',
      )
      this.competencies = listOf(data.items)
    },
    async createPlan({ planData, userId }: WhosePlans & { planData: PlanData }) {
      await sendOnce(`plan/of/${userId}`, {
        content: planData,
        async write() {
          const path = '/api/v1/development_plan/create'
          const options = { params: { userId } }
          type Answer = { result?: boolean }
          const form = toFormData(planData)
          return (await portalHttpClient.post<Answer>(path, form, options)).data.result || undefined
        },
        // Nobody has two active plans.
        async find() {
          const { data } = await portalHttpClient.get<{ items?: { title: string }[] }>(
            '/api/v1/development_plan',
            { params: { userId, type: 'active' } },
          )
          return data.items?.some(({ title }) => title === planData.title) || undefined
        },
      })
    },
    async editPlan({ planData, planId }: { planData: PlanData; planId: Id }) {
      await portalHttpClient.post(
        portalPath`/api/v1/development_plan/${planId}/edit`,
        toFormData(planData),
        { needsResult: true },
      )
    },
    async deletePlan({ planId }: { planId: Id }) {
      await portalHttpClient.post(
        portalPath`/api/v1/development_plan/${planId}/delete`,
        String(planId),
        { needsResult: true },
      )
    },
  },
})
