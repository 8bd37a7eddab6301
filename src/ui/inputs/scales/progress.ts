/** More digits than this make no sense for a goal, and no number field holds them. */
export const greatestProgress = 9_999_999_999

/** 1234567 as "1 234 567". */
export function groupDigits(value: number): string {
  return String(value).replaceAll(/\B(?=(\d{3})+$)/g, '\u00A0')
}

export interface BarLook {
  /** Per cent of the bar. */
  filled: number
  /** The part beyond the target, at the end of the bar. */
  surplus: number
  tone: 'low' | 'normal' | 'done'
}

export function barLook(progress: number, total: number): BarLook {
  const percent = (progress / total) * 100
  return {
    filled: Math.min(100, percent),
    surplus: percent > 100 ? Math.min(95, Math.max(5, percent - 100)) : 0,
    tone: percent >= 100 ? 'done' : percent < 11 ? 'low' : 'normal',
  }
}
