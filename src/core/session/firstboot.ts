import { defineStore } from 'pinia'

/** Which loads of a session are still to come. They start anew with every start of the app. */
export const useFirstbootStore = defineStore('firstboot', {
  outlives: 'language',
  state: () => ({ local: true, server: true, push: true }),
})
