import { defineStore } from 'pinia'

/** A write that waits for the network. It belongs to the person and portal it was made for. */
export interface StoredRequest {
  /** The store action, as "comments/sendVote". */
  action: string
  query: unknown
  time: number
  id: string
  user: string
  portal: string
}

export const useNetworkStore = defineStore('network', {
  persist: true,
  outlives: 'session',
  state: () => ({
    /** Online, as far as the phone knows; the stored value holds until it has told. */
    status: true,
    storedRequests: [] as StoredRequest[],
  }),
  getters: {
    isOffline: (state) => !state.status,
  },
  actions: {
    setStatus(status: boolean) {
      this.status = status
    },
    pushRequest(request: StoredRequest) {
      this.storedRequests.push(request)
    },
    removeRequest(id: string) {
      this.storedRequests = this.storedRequests.filter((request) => request.id !== id)
    },
  },
})
