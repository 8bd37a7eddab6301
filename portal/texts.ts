export type Language = 'ru' | 'en' | 'ky' | 'uz'

export const languages: Language[] = ['ru', 'en', 'ky', 'uz']

/** A text in all languages of the portal. */
export type Texts = Record<Language, string>
