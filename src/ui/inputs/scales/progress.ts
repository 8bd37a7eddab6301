import { formatNumber } from '@/core/texts'

/** The greatest progress that can be typed. */
export const greatestProgress = 9_999_999_999

/** Formats 1234567 as "1 234 567", and fractions like all other numbers. */
export function groupDigits(value: number): string {
  if (!Number.isInteger(value)) return formatNumber(value)
  return String(value).replaceAll(/\B(?=(\d{3})+$)/g, '\u00A0')
}

/** The part of the bar above 100 %, itself in percent. From 5 to 95, so that both parts stay visible. */
export function surplusOf(percent: number): number {
  return percent > 100 ? Math.min(95, Math.max(5, percent - 100)) : 0
}
