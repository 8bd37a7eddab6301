import { parseDay } from '@/core/texts'
import { dayjs } from '@/core/texts/dayjs'
import { readDate, shownFormat, type DateValue } from '@/ui/dates/date-text'
import type { CustomPeriod } from './store'

/** How the portal writes a day, whatever the language. */
export const portalDay = 'DD.MM.YYYY'

export const shownDay = (day: string) => readDate(day, portalDay)?.format(shownFormat()) ?? day

/** A period can be used once both days are there, from 2000 on and in order. */
export function periodOf(start: DateValue, end: DateValue): CustomPeriod | undefined {
  const [first, last] = [readDate(start), readDate(end)]
  if (!first || !last || first.year() < 2000 || last.isBefore(first, 'day')) return undefined
  return { startDate: first.format(portalDay), endDate: last.format(portalDay) }
}

/** Of a moment in seconds. */
export const dayOf = (seconds: number) => dayjs(parseDay(seconds).format('YYYY-MM-DD'))
