import { coerceTo, recordIn } from '@/core/portal/answer'
import { parseDate } from '@/core/texts'
import { entityTable, type Id } from '@/core/store/entities'
import type { CommentsSummary } from '@/patterns/comments/comments'
import type { Votes } from '@/patterns/likes/votes'
import type { MaterialLink } from '@/patterns/materials/QvLinks.vue'

export type Verdict = 'positive' | 'negative' | 'neutral'

interface DialogStatus {
  status?: 'none' | 'in_progress' | 'success' | 'fail'
  /** The number of used attempts. */
  attempts?: number
  /** The start of the next attempt, if the user has to wait for it. */
  nextAttemptDate?: string | number | null
  /** Points already awarded. */
  score?: number
}

export interface DialogChoice {
  id: Id
  text: string
  right: Verdict
}

/** The current step of the conversation: a line of the partner, or a choice for the user. */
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
  /** A picture of the partner. */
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

/** Undefined if there is no attempt: portals send null, or an empty record or list. */
export const readAttempt = (
  answer: DialogAttempt | null | undefined,
): DialogAttempt | undefined => {
  const attempt = recordIn(answer)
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
  /** The background of the preview and of the start page. */
  background: string
  defaultAvatarImage: string
  /** Seconds; 0 without a limit. */
  timer: number
  /** 0 without a limit. */
  attempts: number
  status: DialogStatus
  score: number
  wallpaperImage: string
  comments: CommentsSummary
  votes: Votes
  /** The unfinished attempt. */
  openAttempt: DialogAttempt | null
  /** Loaded by its own request: lists contain no description. */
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

/** The marks on the dialogue's card. */
export const linksOf = ({ id, status }: DialogRecord): MaterialLink[] => [
  { id, score: 0, status: String(status.status ?? ''), type: 'dialog/dialog' },
]

interface AttemptInfo {
  /** The user has to wait until then. */
  nextAttemptAt?: Date
  attemptsLeft: number
  canStart: boolean
}

export function attemptInfo(
  { attempts, status, openAttempt }: Pick<DialogRecord, 'attempts' | 'status' | 'openAttempt'>,
  now = Date.now(),
): AttemptInfo {
  const attemptsLeft = Math.max(0, attempts - (status.attempts ?? 0))
  const next = status.nextAttemptDate ? parseDate(status.nextAttemptDate).toDate() : undefined
  const isExhausted = attempts !== 0 && attemptsLeft === 0 && !openAttempt
  const nextAttemptAt = next && next.getTime() > now && !isExhausted ? next : undefined
  return { nextAttemptAt, attemptsLeft, canStart: !isExhausted && !nextAttemptAt }
}

/** In a result `attempts` is null without a limit, and 0 if there is no further attempt. */
export const hasAttemptsLeft = ({ attempt, dialog: { attempts } }: DialogAttempt): boolean =>
  attempts === null || attempt < attempts

export const canTryAgain = (result: DialogAttempt): boolean =>
  hasAttemptsLeft(result) && !result.dialog.status.nextAttemptDate
