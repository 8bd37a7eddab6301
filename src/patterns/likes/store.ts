import { defineStore } from 'pinia'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient } from '@/core/portal/http'
import type { Votes } from './votes'

/** The portal's endpoint for likes of any item. */
export const useVotesStore = defineStore('votes', {
  actions: {
    async sendVote(votes: Votes): Promise<Votes> {
      const { data } = await portalHttpClient.post<{ data: Votes }>(
        '/api/v1/vote/',
        toFormData({ ...votes }),
        { ifUnanswered: 'again' },
      )
      return data.data
    },
  },
})
