import { humanizationTime } from '@/core/texts'
import { dayjs } from '@/core/texts/dayjs'

const hour = 60 * 60
/** Seconds before and after now; longer times are in calendar units. */
const near = [10, 2 * 60, 30 * 60, hour, 3 * hour, 15 * hour]
const far = [
  [1, 'month'],
  [3, 'month'],
  [1, 'year'],
  [3, 'year'],
] as const

/** Times around now, with the text that the app shows for each. */
export function dateSamples(): string[] {
  const now = dayjs()
  const moments = [
    ...far.map(([count, unit]) => now.subtract(count, unit)).reverse(),
    now.subtract(26, 'hour'),
    ...near.map((seconds) => now.subtract(seconds, 'second')).reverse(),
    now,
    ...near.map((seconds) => now.add(seconds, 'second')),
    ...far.map(([count, unit]) => now.add(count, unit)),
  ]
  return moments.map(
    (moment) => `${moment.format('YYYY-MM-DD HH:mm:ss')} - ${humanizationTime(moment.unix()).text}`,
  )
}
