import { defineStore } from 'pinia'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient } from '@/core/portal/http'

/** The token by which the portal sends push notifications to this phone. */
export const usePushStore = defineStore('push', {
  scope: 'session',
  state: () => ({ token: '', permission: false }),
  actions: {
    setPermission(permission: boolean) {
      this.permission = permission
    },
    async updateToken(token: string) {
      if (!token || token === this.token) return undefined
      try {
        const response = await portalHttpClient.post<{ result?: boolean; subscribed?: boolean }>(
          '/api/v1/push/subscribe',
          toFormData({ identifier: token }),
          { result: 'unchecked' },
        )
        if (response.data.result && response.data.subscribed) this.token = token
        return response
      } catch (error) {
        this.token = ''
        throw error
      }
    },
    /** Sends a test notification to the user's own phone. */
    pushMe({ title, body }: { title: string; body: string }) {
      return portalHttpClient.post('/api/v1/push/send', toFormData({ title, body }))
    },
  },
})
