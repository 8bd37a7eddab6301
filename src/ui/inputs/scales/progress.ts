import { formatNumber } from '@/core/texts'

/** More digits than this make no sense for a goal, and no number field holds them. */
export const greatestProgress = 9_999_999_999

/** 1234567 as "1 234 567"; a mean is written as all others are. */
export function groupDigits(value: number): string {
  if (!Number.isInteger(value)) return formatNumber(value)
  return String(value).replaceAll(/\B(?=(\d{3})+$)/g, '\u00A0')
}

/** The part of a full bar that is more than was asked for: always to be seen, and never all of it. */
export function surplusOf(percent: number): number {
  return percent > 100 ? Math.min(95, Math.max(5, percent - 100)) : 0
}
