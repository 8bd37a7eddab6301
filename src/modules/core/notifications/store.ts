import { defineStore } from 'pinia'
import { latest } from '@/core/latest'
import { whenReleased } from '@/core/phone/taps'
import { toArray } from '@/core/portal/answer'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import { entityTable, type Id } from '@/core/store/entities'
import { emptyList, putPage, type Page, type Pagination } from '@/patterns/lists/paged'

/** The picture beside a notification. Without one the event's icon is shown. */
type NoticePicture =
  | { type: 'badge'; data: { url: string; grade?: string | number | null } }
  | { type: 'avatar'; data: { userId: Id; image: UserAvatar } }

export interface NotificationRecord {
  id: number
  /** The event, as "lesson.publish". */
  event: string
  /** "sent": new; "viewed": read. */
  status: string
  /** HTML. */
  text: string
  createDate: string
  extraIcon?: NoticePicture | null
}

export const notices = entityTable<NotificationRecord>('notices', () => ({
  event: '',
  status: '',
  text: '',
  createDate: '',
}))

/** Waits until no finger is on the screen, as new notifications move the others. */
async function getNotices(params: { page: number; unread: boolean }) {
  const { data } = await portalHttpClient.get<{
    items: NotificationRecord[]
    pagination?: Pagination
  }>('/api/v1/notice', { params })
  await whenReleased()
  // The event's icon replaces a badge without an address and an avatar without its person.
  const items = toArray(data.items).map((notice) => {
    const picture = notice.extraIcon?.data
    const isKnown = picture && ('url' in picture ? picture.url : picture.userId)
    return isKnown ? notice : { ...notice, extraIcon: null }
  })
  return { ...data, items }
}

const counts = latest()

export const useNotificationsStore = defineStore('notifications', {
  state: () => ({
    /** The number on the bell. */
    counterNewNotifications: 0,
    list: emptyList<Id>(),
  }),
  actions: {
    async getNewNotifications() {
      const isNewest = counts.start()
      const { pagination } = await getNotices({ page: 1, unread: true })
      if (isNewest()) this.counterNewNotifications = pagination?.totalRecords ?? 0
    },

    async getNotifications(page = 1): Promise<Page<Id>> {
      return putPage(notices.put, await getNotices({ page, unread: false }))
    },

    /** Marks one or all notifications as read. Errors aren't shown, as the next load corrects the status. */
    async getReadNotifications(id?: Id) {
      const read = (id ? [id] : this.list.items).filter(
        (id) => notices.get(id)?.status !== 'viewed',
      )
      this.counterNewNotifications = id ? Math.max(0, this.counterNewNotifications - 1) : 0
      counts.drop()
      const path = id ? portalPath`/api/v1/notice/read/${id}` : '/api/v1/notice/read'
      const sent = portalHttpClient.get(path, { isWrite: true }).catch(() => {})
      await Promise.all(read.map((id) => notices.change(id, { status: 'viewed' }, () => sent)))
    },
  },
})
