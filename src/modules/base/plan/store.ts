import { defineStore } from 'pinia'
import { withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { currentPage } from '@/core/router/current'
import { sameId, type Id } from '@/core/store/entities'
import { emptyList, putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import { currentContext } from '@/patterns/materials/material'
import { usePlanNavigationStore } from '@/patterns/materials/plan-navigation'
import { planSteps, readMaterials, studyPlans, type StudyPlan } from './plan'

/** Whether the user is on the plan's page or navigates through its materials. */
function isCurrentPlan(id: Id): boolean {
  const { name, params } = currentPage()
  const { contextType, contextId } = currentContext()
  const open = name === 'full-plan' ? params.id : contextType === 'plan' ? contextId : undefined
  const steps = usePlanNavigationStore().navigation
  return open === String(id) || steps.some(({ planId }) => sameId(planId, id))
}

export const usePlanStore = defineStore('plan', {
  state: () => ({
    items: emptyList<Id>(),
  }),
  actions: {
    async getPlans(page: number): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<StudyPlan>>('/api/v1/plan', {
        params: page > 1 ? { page } : {},
      })
      return putPage(studyPlans.put, data)
    },

    /** Loads a plan. If it is the current one, its materials become the steps of the navigation. */
    async getPlanById(id: Id): Promise<StudyPlan> {
      const { data } = await portalHttpClient.get<{ data: StudyPlan }>(
        portalPath`/api/v1/plan/${id}`,
      )
      const plan = withId(data.data, id)
      // Removes rewards that the plan no longer has, as `put` keeps missing fields.
      studyPlans.remove(plan.id)
      studyPlans.put({ ...plan, materials: readMaterials(plan.materials), isFullRecord: true })
      const steps = planSteps(studyPlans.get(plan.id)!)
      if (steps.length > 0 && isCurrentPlan(id)) usePlanNavigationStore().setPlanNavigation(steps)
      return plan
    },
  },
})
