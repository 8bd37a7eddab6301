import { defineStore } from 'pinia'
import type { Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter } from '@/patterns/lists/paged'
import { getNotices, readNotices, type NotificationRecord } from './api'

export const useNotificationsStore = defineStore('notifications', {
  state: () => ({
    /** What the bell shows. */
    counterNewNotifications: 0,
    notices: emptyList<NotificationRecord>(),
  }),
  actions: {
    async getNewNotifications() {
      const { pagination } = await getNotices({ page: 1, unread: true })
      this.counterNewNotifications = pagination.totalRecords ?? 0
    },

    async getNotifications(page = 1) {
      const { items, pagination } = await getNotices({ page, unread: false })
      return { items, hasMore: hasMoreAfter(pagination) }
    },

    /** Reads a notice, or all of them. The screen doesn't wait for the portal. */
    async getReadNotifications(id?: Id) {
      const read = this.notices.items.filter(
        (notice) => notice.status !== 'viewed' && (!id || notice.id === Number(id)),
      )
      for (const notice of read) notice.status = 'viewed'
      this.counterNewNotifications = id ? Math.max(0, this.counterNewNotifications - 1) : 0
      await readNotices(id)
    },
  },
})
