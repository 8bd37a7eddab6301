import { language, t } from '@/core/texts'
import { dayjs, type Dayjs } from '@/core/texts/dayjs'
import type { Period } from './calendar'

export type DateValue = Date | Dayjs | string | null | undefined

/** The date format of the chosen language. */
export function shownFormat(withTime = false): string {
  return (language.value === 'en' ? 'MM.DD.YYYY' : 'DD.MM.YYYY') + (withTime ? ' HH:mm' : '')
}

export function datePlaceholder(): string {
  if (language.value === 'en') return shownFormat().toLowerCase()
  return t('dateRangePicker.views.ModalDateRangePicker.dataRangePlaceholder').toLowerCase()
}

/** Parses a date value or a typed date. */
export function readDate(value: DateValue, format?: string): Dayjs | undefined {
  if (!value) return undefined
  if (typeof value !== 'string') return dayjs(value)
  const formats = [shownFormat(true), shownFormat(), 'YYYY-MM-DD', 'YYYY-MM-DD HH:mm:ss']
  const parsed = dayjs(value.trim(), format ? [format, ...formats] : formats, true)
  if (parsed.isValid()) return parsed
  const other = /^\d{4}-\d\d-\d\dT/.test(value) ? dayjs(value) : undefined
  return other?.isValid() ? other : undefined
}

const calendar = 'dateRangePicker.calendar'

export function periodText({ start, end }: Period): string {
  const values = { start: start?.format(shownFormat()), end: end?.format(shownFormat()) }
  if (start && end) return t(`${calendar}.from_to`, values)
  if (start) return t(`${calendar}.from`, values)
  return end ? t(`${calendar}.to`, values) : ''
}

/** Parses a period: two dates, or a text made by `periodText`. */
export function readPeriod(value: DateValue | readonly DateValue[], format?: string): Period {
  if (isPair(value)) return { start: readDate(value[0], format), end: readDate(value[1], format) }
  if (typeof value !== 'string') return { start: readDate(value) }
  const [first, second] = (value.match(/\d+([.-])\d+\1\d+/g) ?? []).map((date) => readDate(date))
  const isEnd = !second && first && periodText({ end: first }) === value
  return isEnd ? { end: first } : { start: first, end: second }
}

export function isPair(value: DateValue | readonly DateValue[]): value is readonly DateValue[] {
  return Array.isArray(value)
}
