import { formatDate, parseUtc, t } from '@/core/texts'
import type { Dayjs } from '@/core/texts/dayjs'
import { datesAhead, type MaterialStatus } from '@/patterns/materials/step'

const text = 'quests.components.qv-quest-availability-date.quest'

/** The opening date and the deadline, or since when it is overdue. */
export function availability(status: MaterialStatus, now?: Dayjs): string {
  if (status.status === 'success') return ''
  const ahead = datesAhead(status, `${text}_deadline`, now)
  if (ahead || status.status !== 'expired' || !status.deadlineDate) return ahead
  return t(`${text}_expired`) + formatDate(parseUtc(status.deadlineDate), 'D MMMM')
}
