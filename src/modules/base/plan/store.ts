import { defineStore } from 'pinia'
import { withId } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { currentPage } from '@/core/router/current'
import { sameId, type Id } from '@/core/store/entities'
import { emptyList, putPage, type Page, type SentPage } from '@/patterns/lists/paged'
import { currentContext } from '@/patterns/materials/material'
import { usePlanNavigationStore } from '@/patterns/materials/plan-navigation'
import { planSteps, readMaterials, studyPlans, type StudyPlan } from './plan'

/** The open page belongs to the plan, or what leads on still does. */
function isFollowed(id: Id): boolean {
  const { name, params } = currentPage()
  const { contextType, contextId } = currentContext()
  const open = name === 'full-plan' ? params.id : contextType === 'plan' ? contextId : undefined
  const steps = usePlanNavigationStore().navigation
  return open === String(id) || steps.some(({ planId }) => sameId(planId, id))
}

export const usePlanStore = defineStore('plan', {
  state: () => ({
    /** Ids only: the page of a plan brings the plan of the list up to date. */
    items: emptyList<Id>(),
  }),
  actions: {
    async getPlans(page: number): Promise<Page<Id>> {
      const { data } = await portalHttpClient.get<SentPage<StudyPlan>>('/api/v1/plan', {
        params: page > 1 ? { page } : {},
      })
      return putPage(studyPlans.put, data)
    },

    /** While it is followed, its materials are what lessons lead on to. */
    async getPlanById(id: Id): Promise<StudyPlan> {
      const { data } = await portalHttpClient.get<{ data: StudyPlan }>(
        portalPath`/api/v1/plan/${id}`,
      )
      const plan = withId(data.data, id)
      // Anew: rewards that the plan no longer has aren't in the answer.
      studyPlans.remove(plan.id)
      studyPlans.put({ ...plan, materials: readMaterials(plan.materials), isFullRecord: true })
      const steps = planSteps(studyPlans.get(plan.id)!)
      if (steps.length > 0 && isFollowed(id)) usePlanNavigationStore().setPlanNavigation(steps)
      return plan
    },
  },
})
