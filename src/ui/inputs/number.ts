interface Bounds {
  min?: string | number
  max?: string | number
}

/**
 * Splits a typed number: "1 250,75 ₽" into "1 250" and ",75 ₽". A separator before three digits groups
 * thousands.
 */
export function splitDecimals(text: string): [whole: string, decimals: string] {
  const place = text.search(/[.,](?!\d{3}(\D|$))/)
  return place === -1 ? [text, ''] : [text.slice(0, place), text.slice(place)]
}

/**
 * Cleans a text typed into a number field. With bounds: an integer without leading zeros, at most `max`,
 * and an empty text for zero. Without: digits, one separator and a sign.
 */
export function typedNumber(text: string, { min, max }: Bounds): string {
  if (min === undefined && max === undefined) return /^-?\d*[.,]?\d*/.exec(text.trim())?.[0] ?? ''
  const whole = Number.parseInt(splitDecimals(text)[0].replaceAll(/[^\d-]/g, ''), 10)
  // A number below `min` may be the beginning of a valid one: `isTooSmall` checks it later.
  if (!whole || whole < Math.min(0, Number(min ?? -Infinity))) return ''
  return String(max === undefined ? whole : Math.min(whole, Number(max)))
}

/** Checked when the field is left: with a minimum of 10, typing 15 begins with 1. */
export function isTooSmall(text: string, { min }: Bounds): boolean {
  return min !== undefined && text !== '' && Number(text) < Number(min)
}

/**
 * What a number field shows. While it is typed in, decimals and zeros in front stay: without the first digit "1050"
 * becomes 50, but with a new one 2050. Without its comma a typed "12,5" would become 125.
 */
export function shownNumber(typed: string | undefined, number: string | number): string {
  const isSame = typed !== undefined && Number(splitDecimals(typed)[0]) === Number(number)
  return isSame ? typed : String(number)
}
