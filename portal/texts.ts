export type Language = 'ru' | 'en' | 'ky' | 'uz'

export const languages: Language[] = ['ru', 'en', 'ky', 'uz']

/** One text in the portal's languages. */
export type Texts = Record<Language, string>
