import { language } from './language'

/**
 * Kyrgyz and Uzbek write "3-этап" and "1-июнь": with a space it would be a count. The sign after the
 * dash, which nobody sees, keeps both on one line.
 */
export const afterOrdinal = (code: string) => (code === 'ky' || code === 'uz' ? '-\u2060' : ' ')

/** "3 этап", the third one. */
export const ordinal = (place: number, word: string) =>
  `${place}${afterOrdinal(language.value)}${word}`

/** 1234567 in groups of three. Browsers can't write Uzbek and Kyrgyz numbers: they look like Russian ones. */
export function formatNumber(value: number): string {
  return value.toLocaleString(language.value === 'en' ? 'en' : 'ru')
}
