import { coerceTo, recordIn } from '@/core/portal/answer'
import { parseDate } from '@/core/texts'
import { entityTable, type Id } from '@/core/store/entities'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { Votes } from '@/patterns/likes/votes'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'

export type Verdict = 'positive' | 'negative' | 'neutral'

interface DialogStatus {
  status?: 'none' | 'in_progress' | 'success' | 'fail'
  /** Used so far. */
  attempts?: number
  /** Until then no attempt can begin. */
  nextAttemptDate?: string | number | null
  /** Already awarded. */
  score?: number
}

export interface DialogChoice {
  id: Id
  text: string
  right: Verdict
}

/** What the conversation stands at: a line of the partner, or a choice of the person. */
export interface DialogElement {
  type: string
  dataElement: Partial<DialogChoice> & { text?: string }
  answers?: { dataChooseElement: DialogChoice }[]
  /** Pictures of a presentation. */
  slides?: string[]
}

interface DialogHistoryEntry {
  id: Id
  questionText?: string
  answerText?: string
  /** The partner's face. */
  reaction?: string
  right?: Verdict
}

export interface DialogAttempt {
  status?: 'success' | 'fail'
  score: number
  percent: number
  attempt: number
  isCompleted?: boolean
  dialog: { attempts: number | null; status: DialogStatus }
  answers?: DialogHistoryEntry[]
}

/** An attempt as the portal sends it; an empty record or list says that there is none. */
export const readAttempt = (sent: DialogAttempt | null | undefined): DialogAttempt | undefined => {
  const attempt = recordIn(sent)
  return (
    attempt &&
    coerceTo({ score: 0, percent: 0, dialog: { attempts: null, status: {} }, answers: [] }, attempt)
  )
}

export interface DialogRecord {
  id: Id
  title: string
  category: { title?: string }
  publicationDate: string
  /** HTML. */
  description: string
  /** Behind the preview and the start. */
  background: string
  defaultAvatarImage: string
  /** Seconds; 0: no limit. */
  timer: number
  /** 0: no limit. */
  attempts: number
  status: DialogStatus
  score: number
  wallpaperImage: string
  comments: CommentsSummary
  votes: Votes
  /** An attempt that was begun and not finished. */
  openAttempt: DialogAttempt | null
  /** Read by its own call; lists don't tell the description. */
  isFullRecord: boolean
}

export const dialogs = entityTable<DialogRecord>('dialogs', () => ({
  title: '',
  category: {},
  publicationDate: '',
  description: '',
  background: '',
  defaultAvatarImage: '',
  timer: 0,
  attempts: 0,
  status: {},
  score: 0,
  wallpaperImage: '',
  comments: { count: 0, url: '' },
  votes: { count: 0, vote: 0 },
  openAttempt: null,
  isFullRecord: false,
}))

/** A dialogue's own mark, as materials wear it. */
export const linksOf = ({ id, status }: DialogRecord): MaterialLink[] => [
  { id, score: 0, status: String(status.status ?? ''), type: 'dialog/dialog' },
]

interface Standing {
  /** A new attempt has to wait until then. */
  waitsUntil?: Date
  attemptsLeft: number
  canStart: boolean
}

/** What the preview of a dialogue tells of attempts; without a limit only the waiting counts. */
export function standingOf(
  { attempts, status, openAttempt }: Pick<DialogRecord, 'attempts' | 'status' | 'openAttempt'>,
  now = Date.now(),
): Standing {
  const attemptsLeft = Math.max(0, attempts - (status.attempts ?? 0))
  const next = status.nextAttemptDate ? parseDate(status.nextAttemptDate).toDate() : undefined
  const isUsedUp = attempts !== 0 && attemptsLeft === 0 && !openAttempt
  const waitsUntil = next && next.getTime() > now && !isUsedUp ? next : undefined
  return { waitsUntil, attemptsLeft, canStart: !isUsedUp && !waitsUntil }
}

/** After a result; here no limit is told by null, and 0 offers none. */
export function canTryAgain({ attempt, dialog }: DialogAttempt): boolean {
  const { attempts, status } = dialog
  return (attempts === null || attempt < attempts) && !status.nextAttemptDate
}
