export { clock, followPortalZone, turnClock } from './clock'
export { language, languages, type Language } from './language'
export { formatNumber, ordinal } from './numbers'
export { wordDeclension } from './plural'
export {
  addModuleTexts,
  goingOn,
  plural,
  t,
  textPieces,
  wordFor,
  wordForms,
  type TextPiece,
} from './texts'
export * from './dates'
