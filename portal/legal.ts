import type { Texts } from './texts'

export const policy: Texts = { ru: '', en: '', ky: '', uz: '' }
export const agreement: Texts = { ru: '', en: '', ky: '', uz: '' }
