import { formatDate, parseDate, t, type TimeValue } from '@/core/texts'

/** The day above its messages: "Today", "Yesterday", "3 June" or, in another year, "3 June 2019". */
export function messengerDayLabel(date?: TimeValue): string {
  if (!date) return ''
  const day = parseDate(date)
  const now = parseDate()
  const named = { today: now, yesterday: now.subtract(1, 'day') }
  for (const [name, namedDay] of Object.entries(named)) {
    // These texts are date formats, with their words in brackets.
    if (day.isSame(namedDay, 'day')) return t(`helpers.humanizationTime.${name}`).slice(1, -1)
  }
  return formatDate(day, 'LL')
}
