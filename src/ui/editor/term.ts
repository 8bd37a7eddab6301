import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { portalHttpClient } from '@/core/portal/http'
import type { FoundUser } from './mentions'

const searches = latest()

/** The people found for the name that somebody is typing. */
export const useTermStore = defineStore('term', {
  state: () => ({ users: [] as FoundUser[] }),
  actions: {
    /** Only the newest search counts, whenever its answer comes. */
    async getUsersByTerm(term: string) {
      const isNewest = searches.start()
      const { data } = await portalHttpClient.get<{ items?: FoundUser[] }>('/api/v1/user/search', {
        params: { term, pageSize: 10 },
      })
      if (isNewest()) this.users = data.items ?? []
      return data
    },
    /** Whoever is still being looked for is no longer wanted. */
    dropSearches() {
      searches.drop()
    },
    clear() {
      searches.drop()
      this.users = []
    },
  },
})
