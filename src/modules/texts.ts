import type { Language } from '@/core/texts'
import type { TextTree } from '@/core/texts/tree'

type Files = Record<Language, () => Promise<{ default: TextTree }>>

/** Texts of home and the menu: see `scripts/module-texts.ts`. */
const home: Files = {
  ru: () => import('virtual:texts/ru-home'),
  en: () => import('virtual:texts/en-home'),
  ky: () => import('virtual:texts/ky-home'),
  uz: () => import('virtual:texts/uz-home'),
}

const others: Files = {
  ru: () => import('virtual:texts/ru-others'),
  en: () => import('virtual:texts/en-others'),
  ky: () => import('virtual:texts/ky-others'),
  uz: () => import('virtual:texts/uz-others'),
}

const textsOf = (files: Files) => async (language: Language) => (await files[language]()).default

export const moduleTexts = { home: textsOf(home), modules: textsOf(others) }
