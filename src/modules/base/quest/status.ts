import type { Id } from '@/core/store/entities'
import { formatDate, parseUtc, t } from '@/core/texts'
import { dayjs, type Dayjs } from '@/core/texts/dayjs'

/** How far a quest, a stage or a material of one has come; the portal decides all of it. */
export interface MaterialStatus {
  status?: 'none' | 'in_progress' | 'success' | 'fail' | 'expired' | 'locked' | 'pause'
  percent?: number
  /** "2026-03-05 21:30:00"; empty without a date. */
  openDate?: string
  deadlineDate?: string
  /** What opens a locked quest. */
  requiredQuests?: { id: Id; title: string }[]
}

const text = 'quests.components.qv-quest-availability-date.quest'

/** When something opens, until when there is time, or since when it is overdue. */
export function availability(
  { status, openDate, deadlineDate }: MaterialStatus,
  now: Dayjs = dayjs(),
): string {
  if (status === 'success') return ''
  const isAhead = (date?: string) => Boolean(date) && parseUtc(date!).isAfter(now)
  const day = (date?: string) => (date ? formatDate(parseUtc(date), 'D MMMM') : '')
  if (isAhead(openDate)) {
    const opens = t(`${text}_deadline_start_prefix`) + day(openDate)
    const isLimited = isAhead(deadlineDate)
    return isLimited ? opens + t(`${text}_deadline_date_separator`) + day(deadlineDate) : opens
  }
  if (!openDate && isAhead(deadlineDate)) {
    return t(`${text}_deadline_end_prefix`) + day(deadlineDate)
  }
  return status === 'expired' && deadlineDate ? t(`${text}_expired`) + day(deadlineDate) : ''
}
