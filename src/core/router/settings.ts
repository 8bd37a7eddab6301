import { defineStore } from 'pinia'
import { build } from '@/core/build'

export const useSettingsStore = defineStore('settings', {
  persist: true,
  // Resetting the key at the end of a session would rebuild the sign-out page.
  scope: 'device',
  state: () => ({
    reloadRouterCounter: 0,
    /** A new key rebuilds the open page. */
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
