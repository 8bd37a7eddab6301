import { defineStore } from 'pinia'
import { contextOf, currentContext } from './material'
import type { PlanNavigationItem } from './QvArticlePlanNavigation.vue'

/**
 * The steps of the plan or quest that the user follows: its page sets them, the pages of materials read
 * them.
 */
export const usePlanNavigationStore = defineStore('crossmodule', {
  state: () => ({ navigation: [] as PlanNavigationItem[] }),
  actions: {
    /** Without steps the next material belongs to no plan. */
    setPlanNavigation(steps: PlanNavigationItem[] = []) {
      this.navigation = steps
    },
  },
})

/** The plan or quest of a step. */
export function contextOfItem({ questId, stageId, planId }: PlanNavigationItem) {
  if (questId) return contextOf('quest', questId, stageId)
  return planId ? contextOf('plan', planId) : currentContext()
}
