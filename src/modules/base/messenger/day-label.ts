import { formatDate, parseDate, t, type TimeValue } from '@/core/texts'

/** The day over its messages: "Today", "Yesterday", "3 June", with the year when it is another one. */
export function messengerDayLabel(date?: TimeValue): string {
  if (!date) return ''
  const day = parseDate(date)
  const now = parseDate()
  const near = { today: now, yesterday: now.subtract(1, 'day') }
  for (const [name, other] of Object.entries(near)) {
    // The texts are patterns of the date library, in brackets.
    if (day.isSame(other, 'day')) return t(`helpers.humanizationTime.${name}`).slice(1, -1)
  }
  return formatDate(day, 'LL')
}
