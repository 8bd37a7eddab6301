import { defineStore } from 'pinia'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient } from '@/core/portal/http'
import type { Votes } from './votes'

/** The portal's general way to take a like, whatever is liked. */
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
