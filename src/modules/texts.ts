import type { Language } from '@/core/texts'
import { layTexts, type TextTree } from '@/core/texts/tree'

type Files = Record<string, TextTree>

/** The texts of all modules, one chunk a language. */
const languages: Record<Language, () => Promise<{ default: Files }>> = {
  ru: () => import('./texts/ru'),
  en: () => import('./texts/en'),
  ky: () => import('./texts/ky'),
  uz: () => import('./texts/uz'),
}

export async function moduleTexts(language: Language): Promise<TextTree> {
  const files = await languages[language]()
  return layTexts(...Object.values(files.default))
}
