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
 * 1234567 in groups of three; what isn't known has no figure. Browsers can't write Uzbek and Kyrgyz
 * numbers: they look like Russian ones.
 */
export function formatNumber(value: number | null | undefined): string {
  return value?.toLocaleString(language.value === 'en' ? 'en' : 'ru') ?? ''
}
