import { computed } from 'vue'
import { parseDay, today, type TimeValue } from '@/core/texts'
import { dayjs, type Dayjs } from '@/core/texts/dayjs'
import { shownFormat } from '@/ui/dates/date-text'
import type { DateChange } from '@/ui/dates/use-date-choice'

/** The portal sends a date, or seconds since 1970 as a text or a number. */
export function readDeadline(value: TimeValue): Dayjs | undefined {
  if (!value) return undefined
  const date = parseDay(value)
  return date.isValid() ? date : undefined
}

/** The first possible deadline. It changes at midnight, even while a form is open. */
export const tomorrow = computed(() => dayjs(today.value).add(1, 'day'))

/** The day chosen in a date field, as "2027-05-31". */
export function chosenDay({ date }: DateChange): string {
  return date instanceof Date ? dayjs(date).format('YYYY-MM-DD') : ''
}

/** The portal expects the date format of the request's language. */
export function writeDeadline(day: string): string {
  return dayjs(day, 'YYYY-MM-DD').format(shownFormat())
}
