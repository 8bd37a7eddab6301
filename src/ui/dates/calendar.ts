import { parseDay } from '@/core/texts'
import { dayjs, type Dayjs } from '@/core/texts/dayjs'

/** The present moment by the portal's clock: the days and times of all fields are those of the portal. */
export const portalNow = () => dayjs(parseDay().format('YYYY-MM-DD HH:mm'))

export interface Bounds {
  min?: Dayjs
  max?: Dayjs
}

export function isAllowed(day: Dayjs, { min, max }: Bounds): boolean {
  return !(min && day.isBefore(min, 'day')) && !(max && day.isAfter(max, 'day'))
}

/** The nearest allowed day. */
export function nearestAllowed(day: Dayjs, { min, max }: Bounds): Dayjs {
  if (min && day.isBefore(min, 'day')) return min
  return max && day.isAfter(max, 'day') ? max : day
}

/** The days of a month, and the number of blanks before the first day in a week from Monday. */
export function monthDays(month: Dayjs): { days: Dayjs[]; blanks: number } {
  const first = month.startOf('month')
  const days = Array.from({ length: first.daysInMonth() }, (_, index) => first.add(index, 'day'))
  return { days, blanks: weekday(first) }
}

/** 0 is Monday in every language. */
const weekday = (day: Dayjs) => (day.day() + 6) % 7

/** The days of one week, for the weekdays' names. */
export function aWeek(): Dayjs[] {
  const monday = dayjs().subtract(weekday(dayjs()), 'day')
  return Array.from({ length: 7 }, (_, index) => monday.add(index, 'day'))
}

const steps: Record<string, (day: Dayjs) => Dayjs> = {
  ArrowLeft: (day) => day.subtract(1, 'day'),
  ArrowRight: (day) => day.add(1, 'day'),
  ArrowUp: (day) => day.subtract(7, 'day'),
  ArrowDown: (day) => day.add(7, 'day'),
  Home: (day) => day.subtract(weekday(day), 'day'),
  End: (day) => day.add(6 - weekday(day), 'day'),
  PageUp: (day) => day.subtract(1, 'month'),
  PageDown: (day) => day.add(1, 'month'),
}

/** The day that an arrow key moves to. */
export function stepByKey(key: string, from: Dayjs): Dayjs | undefined {
  return steps[key]?.(from)
}

export interface Period {
  start?: Dayjs
  end?: Dayjs
}

export type PeriodEdge = 'start' | 'end'

/** The period after a day was chosen, and the edge that the next day sets. */
export function choosePeriodDay(
  { start, end }: Period,
  edge: PeriodEdge,
  day: Dayjs,
): { period: Period; next: PeriodEdge } {
  if (edge === 'start') {
    return { period: { start: day, end: end?.isBefore(day, 'day') ? undefined : end }, next: 'end' }
  }
  // An end before the start is taken as a new start.
  if (start?.isAfter(day, 'day')) return { period: { start: day }, next: 'end' }
  return { period: { start, end: day }, next: 'start' }
}
