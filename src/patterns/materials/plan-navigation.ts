import { defineStore } from 'pinia'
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
