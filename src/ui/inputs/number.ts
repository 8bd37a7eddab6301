interface Bounds {
  min?: string | number
  max?: string | number
}

/**
 * What stays of a text typed into a number field: with bounds a whole number without leading zeros,
 * at most `max`, and nothing in place of zero; without them digits, one separator and a sign.
 */
export function typedNumber(text: string, { min, max }: Bounds): string {
  if (min === undefined && max === undefined) return /^-?\d*[.,]?\d*/.exec(text.trim())?.[0] ?? ''
  const whole = Number.parseInt(text, 10)
  // Below `min`, but still on the way to it, is told when the field is left.
  if (!whole || whole < Math.min(0, Number(min ?? -Infinity))) return ''
  return String(max === undefined ? whole : Math.min(whole, Number(max)))
}

/** Asked when the field is left: on the way to 15 a field from 10 has to hold a 1. */
export function isTooSmall(text: string, { min }: Bounds): boolean {
  return min !== undefined && text !== '' && Number(text) < Number(min)
}
