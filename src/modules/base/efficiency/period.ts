import { parseDay } from '@/core/texts'
import { dayjs } from '@/core/texts/dayjs'
import { readDate, shownFormat, type DateValue } from '@/ui/dates/date-text'
import type { CustomPeriod } from './store'

/** The portal's date format in every language. */
export const portalDay = 'DD.MM.YYYY'

export const shownDay = (day: string) => readDate(day, portalDay)?.format(shownFormat()) ?? day

/** Undefined unless both dates are valid, in order and not before 2000. */
export function periodOf(start: DateValue, end: DateValue): CustomPeriod | undefined {
  const [first, last] = [readDate(start), readDate(end)]
  if (!first || !last || first.year() < 2000 || last.isBefore(first, 'day')) return undefined
  return { startDate: first.format(portalDay), endDate: last.format(portalDay) }
}

/** The portal's day of a time in seconds. */
export const dayOf = (seconds: number) => dayjs(parseDay(seconds).format('YYYY-MM-DD'))
