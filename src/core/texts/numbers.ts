import { language } from './language'

/**
 * The sign after an ordinal number. Kyrgyz and Uzbek write "3-этап" and "1-июнь": with a space it would be a
 * count. The word joiner (U+2060) prevents a line break after the hyphen.
 */
export const afterOrdinal = (code: string) => (code === 'ky' || code === 'uz' ? '-\u2060' : ' ')

/**
 * A word with an ordinal: "3 этап", "3-этап", "Stage 3". A full stop stays at the end. Some texts begin with
 * a blank or hyphen, which is dropped.
 */
export function ordinal(place: number, following: string): string {
  const word = following.replace(/^[\s-]+/, '').trimEnd()
  if (language.value === 'en') {
    const name = word.replace(/\.$/, '')
    return `${name.charAt(0).toUpperCase()}${name.slice(1)} ${place}${word.slice(name.length)}`
  }
  return `${place}${afterOrdinal(language.value)}${word}`
}

/**
 * Formats a number: "1 234 567,5". Null gives an empty text; a text of the portal, as "85%", stays as it is.
 * `Intl.NumberFormat` would take a tenth of home's start. Kyrgyz and Uzbek use the Russian format.
 */
export function formatNumber(value: number | null | undefined): string {
  if (typeof value !== 'number') return value ?? ''
  const [group, point] = language.value === 'en' ? [',', '.'] : ['\u00a0', ',']
  const [whole = '', part] = String(Math.round(value * 1000) / 1000).split('.')
  return whole.replace(/\B(?=(\d{3})+$)/g, group) + (part ? point + part : '')
}
