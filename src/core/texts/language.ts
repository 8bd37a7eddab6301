import { ref } from 'vue'

export const languages = ['ru', 'en', 'uz', 'ky'] as const
export type Language = (typeof languages)[number]

/** The default, and where a text missing in the chosen language is taken from. */
export const fallbackLanguage: Language = 'ru'

/** The language of everything on the screen. It changes only through `switchLanguage`. */
export const language = ref<Language>(fallbackLanguage)

export function isLanguage(code: unknown): code is Language {
  return languages.includes(code as Language)
}
