import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { portalHttpClient } from '@/core/portal/http'
import type { FoundUser } from './mentions'

const searches = latest()

/** People found for a mention. */
export const useTermStore = defineStore('term', {
  state: () => ({ users: [] as FoundUser[] }),
  actions: {
    /** Ignores answers to older searches. */
    async getUsersByTerm(term: string) {
      const isNewest = searches.start()
      const { data } = await portalHttpClient.get<{ items?: FoundUser[] }>('/api/v1/user/search', {
        params: { term, pageSize: 10 },
      })
      if (isNewest()) this.users = data.items ?? []
      return data
    },
    /** Ignores the answers to running searches. */
    dropSearches() {
      searches.drop()
    },
    clear() {
      searches.drop()
      this.users = []
    },
  },
})
