import { ref } from 'vue'

export const languages = ['ru', 'en', 'uz', 'ky'] as const
export type Language = (typeof languages)[number]

/** The default. Its texts replace those that another language lacks. */
export const fallbackLanguage: Language = 'ru'

/** The current language. Change it only by `useLocaleStore().setLocale`. */
export const language = ref<Language>(fallbackLanguage)

export function isLanguage(code: unknown): code is Language {
  return languages.includes(code as Language)
}
