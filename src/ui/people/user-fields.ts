import { toArray } from '@/core/portal/answer'
import type { UserProfileField } from '@/core/session/user-record'
import { formatDate } from '@/core/texts'
import { dayjs } from '@/core/texts/dayjs'

/** The fields with a value, and their text. Portals also send empty ones. */
export const filledFields = (fields: readonly UserProfileField[]) =>
  fields.map((field) => ({ ...field, text: textOf(field) })).filter(({ text }) => text)

function textOf({ type, value }: UserProfileField): string {
  if (!value) return ''
  if (type === 'text' || type === 'string') return value
  if (type === 'date') return day(value)
  if (type === 'city') return value.title
  if (type === 'department')
    return toArray(value)
      .map(({ title }) => title)
      .join(', ')
  if (type === 'user') return [value.lastName, value.firstName].filter(Boolean).join(' ')
  return ''
}

/** In UTC: a birthday is the same day in every time zone. */
const day = (date: string) => formatDate(dayjs.utc(date), 'D MMMM YYYY')
