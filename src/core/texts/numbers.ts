import { language } from './language'

/** 1234567 in groups of three. Browsers can't write Uzbek and Kyrgyz numbers: they look like Russian ones. */
export function formatNumber(value: number): string {
  return value.toLocaleString(language.value === 'en' ? 'en' : 'ru')
}
