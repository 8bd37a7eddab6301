export { clock, setPortalZone, turnClock } from './clock'
export { fallbackLanguage, language, languages, type Language } from './language'
export { formatNumber, ordinal } from './numbers'
export { wordDeclension } from './plural'
export {
  addTexts,
  goingOn,
  loadLanguage,
  plural,
  t,
  textIfKnown,
  textPieces,
  wordFor,
  wordForms,
} from './texts'
export * from './dates'
