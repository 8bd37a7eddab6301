import { defineStore } from 'pinia'
import { contextOf, currentContext } from './material'
import type { PlanNavigationItem } from './QvArticlePlanNavigation.vue'

/** The steps of the plan or quest that is being followed: its page writes them, materials read them. */
export const usePlanNavigationStore = defineStore('crossmodule', {
  state: () => ({ navigation: [] as PlanNavigationItem[] }),
  actions: {
    /** Without steps: the next material is opened for itself. */
    setPlanNavigation(steps: PlanNavigationItem[] = []) {
      this.navigation = steps
    },
  },
})

/** The plan or quest that a step leads through. */
export function contextOfItem({ questId, stageId, planId }: PlanNavigationItem) {
  if (questId) return contextOf('quest', questId, stageId)
  return planId ? contextOf('plan', planId) : currentContext()
}
