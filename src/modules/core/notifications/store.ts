import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { entityTable, type Id } from '@/core/store/entities'
import { emptyList, hasMoreAfter, type Page } from '@/patterns/lists/paged'
import { getNotices, readNotices, type NotificationRecord } from './api'

export const notices = entityTable<NotificationRecord>('notices', () => ({
  event: '',
  status: '',
  text: '',
  createDate: '',
}))

const counts = latest()

export const useNotificationsStore = defineStore('notifications', {
  state: () => ({
    /** What the bell shows. */
    counterNewNotifications: 0,
    list: emptyList<Id>(),
  }),
  actions: {
    async getNewNotifications() {
      const isNewest = counts.start()
      const { pagination } = await getNotices({ page: 1, unread: true })
      if (isNewest()) this.counterNewNotifications = pagination.totalRecords ?? 0
    },

    async getNotifications(page = 1): Promise<Page<Id>> {
      const { items, pagination } = await getNotices({ page, unread: false })
      notices.put(items)
      return { items: items.map(({ id }) => id), hasMore: hasMoreAfter(pagination) }
    },

    /** Reads a notice, or all of them. Nobody has to hear of a failure: the next load tells. */
    async getReadNotifications(id?: Id) {
      const read = (id ? [id] : this.list.items).filter(
        (id) => notices.get(id)?.status !== 'viewed',
      )
      this.counterNewNotifications = id ? Math.max(0, this.counterNewNotifications - 1) : 0
      counts.drop()
      const sent = readNotices(id).catch(() => {})
      await Promise.all(read.map((id) => notices.change(id, { status: 'viewed' }, () => sent)))
    },
  },
})
