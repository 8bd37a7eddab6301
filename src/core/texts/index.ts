export { clock, setPortalZone, refreshTimes } from './clock'
export { fallbackLanguage, language, languages, type Language } from './language'
export { formatNumber, ordinal } from './numbers'
export { wordDeclension } from './plural'
export {
  addTexts,
  lowerFirst,
  loadLanguage,
  plural,
  t,
  textIfKnown,
  textPieces,
  wordFor,
  wordForms,
} from './texts'
export * from './dates'
