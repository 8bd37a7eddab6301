export { language, languages, type Language } from './language'
export { wordDeclension } from './plural'
export { plural, t, textPieces, addModuleTexts, wordForms, type TextPiece } from './texts'
export * from './dates'
