import { formatDate, parseDay } from '@/core/texts'
import { sameId, type Id } from '@/core/store/entities'
import type { StarPeriod } from './store'

const startOf = ({ start }: StarPeriod) => parseDay(String(start))

/** Without the current month, which has no results yet. */
export function pastMonths(periods: readonly StarPeriod[]): StarPeriod[] {
  const thisMonth = parseDay(undefined).startOf('month')
  return periods.filter((period) => startOf(period).isBefore(thisMonth))
}

/** By default the last month. */
export function chosenMonth(
  periods: readonly StarPeriod[],
  selected: Id | null,
): StarPeriod | undefined {
  if (selected) return periods.find(({ id }) => sameId(id, selected))
  const lastMonth = parseDay(undefined).subtract(1, 'month')
  return periods.find((period) => startOf(period).isSame(lastMonth, 'month'))
}

/** "Ноябрь"; "Ноябрь 2026" if it isn't this year. */
export function monthTitle(period: StarPeriod): string {
  const start = startOf(period)
  const isThisYear = start.isSame(parseDay(undefined), 'year')
  const title = formatDate(start, isThisYear ? 'MMMM' : 'MMMM YYYY')
  return title.charAt(0).toLocaleUpperCase() + title.slice(1)
}
