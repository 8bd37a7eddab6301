import { recordIn } from '@/core/portal/answer'
import type { UserAvatar } from '@/core/session/user-record'
import type { Id } from '@/core/store/entities'
import { t, textIfKnown } from '@/core/texts'
import type { FileItem } from '@/ui/files/file'
import type { PhotoStatus, StoredImage } from './photo'

/** An event in a photo's history: a comment, a new version or a change of status. */
export interface HistoryEntry {
  id: Id
  type: 'comment' | 'image' | 'status'
  /** HTML. */
  text?: string | null
  author: { id: Id; name: string; avatar?: UserAvatar; deleted?: boolean; post?: string }
  image?: StoredImage | null
  files?: FileItem[] | null
  created: string | number
  modified?: unknown
  fromStatus?: PhotoStatus
  toStatus?: PhotoStatus
  canEdit?: boolean
  canDelete?: boolean
}

/** What can be changed of a comment; without one, that of a new comment. */
export const commentFields = (comment?: HistoryEntry) => ({
  text: comment?.text ?? '',
  files: [...(comment?.files ?? [])],
})

/** Portals may send entries of deleted users without their author. */
export const withAuthor = (entry: HistoryEntry): HistoryEntry => ({
  ...entry,
  author: recordIn(entry.author) ?? { id: '', name: '', deleted: true },
})

/** The entry's text, as HTML. */
export function entryText(entry: HistoryEntry, isFirst: boolean): string {
  if (entry.type === 'image') {
    return t(`photoreports.comments.photo_${isFirst ? 'uploaded' : 'updated'}`)
  }
  if (entry.type === 'status') {
    return t('photoreports.comments.status_change', {
      old: textIfKnown(`photoreports.zone_status.${entry.fromStatus}`),
      new: textIfKnown(`photoreports.zone_status.${entry.toStatus}`),
    })
  }
  return entry.text ?? ''
}
