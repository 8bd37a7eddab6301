import { defineStore } from 'pinia'
import { build } from '@/core/build'

export const useSettingsStore = defineStore('settings', {
  persist: true,
  // A new key at the end of a session would run the sign-out page twice.
  scope: 'device',
  state: () => ({
    reloadRouterCounter: 0,
    /** Key of the page view: a new one builds the present page anew. */
    reloadRouterViewKey: 'view',
    developmentMode: build.developmentMode as boolean,
  }),
  actions: {
    reloadRouterView() {
      this.reloadRouterCounter += 1
      this.reloadRouterViewKey = `view-${this.reloadRouterCounter}`
    },
    setDevelopmentMode(isOn: boolean) {
      this.developmentMode = isOn
    },
  },
})
