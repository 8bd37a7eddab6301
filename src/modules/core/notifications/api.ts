import { untilReleased } from '@/core/phone/press'
import { portalHttpClient, portalPath } from '@/core/portal/http'
import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import type { Pagination } from '@/patterns/lists/paged'

/** The picture beside a notice; without one the event's own sign stands there. */
type NoticePicture =
  | { type: 'badge'; data: { url: string; grade?: string | number | null } }
  | { type: 'avatar'; data: { userId: Id; image: UserAvatar } }

export interface NotificationRecord {
  id: number
  /** The kind of event, as "lesson.publish". */
  event: string
  /** "sent": new; "viewed": read. */
  status: string
  /** HTML. */
  text: string
  createDate: string
  extraIcon?: NoticePicture | null
}

interface Notices {
  items: NotificationRecord[]
  pagination: Pagination
}

/** What comes while somebody taps waits: new notices push the others down, away from the finger. */
export async function getNotices(params: { page: number; unread: boolean }): Promise<Notices> {
  const { data } = await portalHttpClient.get<Notices>('/api/v1/notice', { params })
  await untilReleased()
  // A picture without its address leaves its place to the event's own sign.
  const items = data.items.map((notice) =>
    notice.extraIcon?.data ? notice : { ...notice, extraIcon: null },
  )
  return { ...data, items }
}

/** Marks one notice read, or all. */
export async function readNotices(id?: Id) {
  const path = id ? portalPath`/api/v1/notice/read/${id}` : '/api/v1/notice/read'
  await portalHttpClient.get(path)
}
