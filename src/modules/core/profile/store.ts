import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import { users, type SubscribeCategory, type UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import { hasMoreAfter, type Page, type Pagination } from '@/patterns/lists/paged'

export interface Subscriber {
  id: Id
  avatar?: UserAvatar
  name?: string
  firstName?: string
  lastName?: string
  /** The job. */
  post?: string
  deleted?: boolean
}

const loads = latest()

/** Subscriptions to people's posts. They are stored in the person's record. */
export const useProfileStore = defineStore('profile', {
  actions: {
    async getSubscribers({
      userId,
      page,
    }: {
      userId: Id
      page: number
    }): Promise<Page<Subscriber> & { total?: number }> {
      const { data } = await portalHttpClient.get<{ items: Subscriber[]; pagination?: Pagination }>(
        portalPath`/api/v1/user/${userId}/subscribe/users`,
        { params: { page } },
      )
      const { items, pagination } = data
      return { items, hasMore: hasMoreAfter(pagination), total: pagination?.totalRecords }
    },

    async getSubscribeTypes(userId: Id) {
      const isNewest = loads.start()
      const { data } = await portalHttpClient.get<{ items: SubscribeCategory[] }>(
        portalPath`/api/v1/user/${userId}/subscribe/types`,
      )
      if (isNewest()) users.put({ id: userId, subscribeCategories: data.items })
    },

    async sendSubscribeTypes({ userId, types }: { userId: Id; types: string[] }) {
      type Answer = { items: SubscribeCategory[]; subscribersCount: number }
      const { data } = await portalHttpClient.post<Answer>(
        portalPath`/api/v1/user/${userId}/subscribe`,
        toFormData({ types }),
        { ifUnanswered: 'again' },
      )
      // Ignores an older answer that is still on its way.
      loads.drop()
      const { items: subscribeCategories, subscribersCount } = data
      if (subscribeCategories?.length)
        users.put({ id: userId, subscribeCategories, subscribersCount })
      else await this.getSubscribeTypes(userId).catch(() => {})
    },
  },
})
