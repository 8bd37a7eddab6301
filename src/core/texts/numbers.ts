import { language } from './language'

/**
 * Kyrgyz and Uzbek write "3-этап" and "1-июнь": with a space it would be a count. The sign after the
 * dash, which nobody sees, keeps both on one line.
 */
export const afterOrdinal = (code: string) => (code === 'ky' || code === 'uz' ? '-\u2060' : ' ')

/**
 * The third one: "3 этап", "3-этап", "Stage 3". A full stop after the word stays the end. Some words were
 * made to follow a number, with a blank or a hyphen before them.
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
 * 1234567.5 in groups of three; what isn't known has no figure, and what a portal tells in other signs, as
 * "85%", keeps them. Written by hand, as the browser's own formats take home a tenth of its start. Kyrgyz
 * and Uzbek numbers look like Russian ones.
 */
export function formatNumber(value: number | null | undefined): string {
  if (typeof value !== 'number') return value ?? ''
  const [group, point] = language.value === 'en' ? [',', '.'] : ['\u00a0', ',']
  const [whole = '', part] = String(Math.round(value * 1000) / 1000).split('.')
  return whole.replace(/\B(?=(\d{3})+$)/g, group) + (part ? point + part : '')
}
