import { defineStore } from 'pinia'
import { checkSaved } from '@/core/offline/if-unanswered'
import { toFormData } from '@/core/portal/form'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { Id } from '@/core/store/entities'
import type { PlansOwner } from '../person/store'
import type { CompetencyTag } from '../plans/plan'
import type { PlanData } from './form'

/** Creates, edits and deletes plans. Afterwards the caller reloads the lists. */
export const usePlansModifyStore = defineStore('plansModify', {
  state: () => ({
    /** Undefined until loaded. */
    competencies: undefined as CompetencyTag[] | undefined,
  }),
  actions: {
    async getCompetencies() {
      const { data } = await portalHttpClient.get<{ items: CompetencyTag[] }>(
        '/api/v1/tags/competencies',
      )
      this.competencies = toArray(data.items)
    },
    async createPlan({ planData, userId }: PlansOwner & { planData: PlanData }) {
      // A person has only one active plan.
      async function find() {
        const { data } = await portalHttpClient.get<{ items?: { title: string }[] }>(
          '/api/v1/development_plan',
          { params: { userId, type: 'active' } },
        )
        const isSaved = data.items?.some(({ title }) => title === planData.title)
        return isSaved ? { result: true } : undefined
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
