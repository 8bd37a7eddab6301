import { shallowReactive } from 'vue'
import ru from '@/locales/ru.json'
import { build } from '@/core/build'
import { fallbackLanguage, language, type Language } from './language'
import { formatNumber } from './numbers'
import { pluralForm, wordDeclension } from './plural'
import { findText, layTexts, type TextTree } from './tree'

/**
 * Where a language's texts come from, later layers winning: the app's own, the modules', and what
 * the portal says instead.
 */
interface Layers {
  core?: TextTree
  modules?: TextTree
  portal?: TextTree
}

const layers: Partial<Record<Language, Layers>> = { ru: { core: ru } }
const texts = shallowReactive<Partial<Record<Language, TextTree>>>({ ru })

const coreTexts: Record<Exclude<Language, 'ru'>, () => Promise<{ default: TextTree }>> = {
  en: () => import('@/locales/en.json'),
  ky: () => import('@/locales/ky.json'),
  uz: () => import('@/locales/uz.json'),
}

let loadModuleTexts: ((language: Language) => Promise<TextTree>) | undefined

export function setTexts(of: Language, layer: keyof Layers, tree: TextTree): void {
  const all = (layers[of] ??= {})
  all[layer] = tree
  texts[of] = build.preferBuiltInTexts
    ? layTexts(all.portal, all.core, all.modules)
    : layTexts(all.core, all.modules, all.portal)
}

/** The next portal has words of its own. */
export function forgetPortalTexts(): void {
  for (const code of Object.keys(layers) as Language[]) setTexts(code, 'portal', {})
}

/** Makes a language ready to be shown; the modules' texts too, once the app has asked for them. */
export async function loadLanguage(code: Language): Promise<void> {
  const loads: Promise<void>[] = []
  if (code !== 'ru' && !layers[code]?.core) {
    loads.push(coreTexts[code]().then((file) => setTexts(code, 'core', file.default)))
  }
  if (loadModuleTexts && !layers[code]?.modules) {
    loads.push(loadModuleTexts(code).then((tree) => setTexts(code, 'modules', tree)))
  }
  await Promise.all(loads)
  // The app asked for the modules' texts only meanwhile.
  if (loadModuleTexts && !layers[code]?.modules) await loadLanguage(code)
}

/** From here on every language comes with the texts of the modules. */
export async function addModuleTexts(load: (language: Language) => Promise<TextTree>) {
  loadModuleTexts = load
  await Promise.all([loadLanguage(fallbackLanguage), loadLanguage(language.value)])
}

function lookUp(key: string): string | string[] | undefined {
  const chosen = texts[language.value]
  const found = chosen && findText(chosen, key)
  return found ?? findText(texts[fallbackLanguage]!, key)
}

/** Only names that have a value are filled in: any other brace belongs to the text itself. */
function fill(text: string, values: Record<string, unknown>): string {
  return text.replaceAll(/\{(\w+)\}/g, (whole, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : whole,
  )
}

/** The text of a key in the chosen language; a key without a text shows itself. */
export function t(key: string, values?: Record<string, unknown>): string {
  const found = lookUp(key)
  if (found === undefined) return key
  const text = Array.isArray(found) ? found.join(' ') : found
  return values ? fill(text, values) : text
}

/** The form of a plural text for a count, with the count at `{n}`. */
export function plural(key: string, count: number, values?: Record<string, unknown>): string {
  const whole = t(key)
  const forms = whole.split('|').map((form) => form.trim())
  const form = forms[pluralForm(language.value, count, forms.length)]
  return fill(forms.length > 1 && form ? form : whole, {
    n: formatNumber(count),
    count: formatNumber(count),
    ...values,
  })
}

/** Words kept as a list. */
export function wordForms(key: string): readonly string[] {
  const found = lookUp(key)
  return Array.isArray(found) ? found : (found ?? key).split('|').map((form) => form.trim())
}

/** The word beside a count, as in 1 балл, 2 балла: its forms are a list, or texts of their own. */
export function wordFor(key: string, count: number): string {
  const named = (form: string) => String(lookUp(`${key}.${form}`) ?? t(`${key}_${form}`))
  const isList = lookUp(key) !== undefined
  return wordDeclension(
    count,
    isList ? wordForms(key) : ['singular', 'couple', 'plural'].map(named),
  )
}

/** A text with a capital that goes on a sentence: "Изменено вчера в 20:00". */
export const goingOn = (text: string) => text.charAt(0).toLowerCase() + text.slice(1)

export interface TextPiece {
  text: string
  /** Name of the placeholder that stands here, when the piece is one. */
  slot?: string
}

/** A text cut at its placeholders, for sentences with buttons or links inside. */
export function textPieces(key: string): TextPiece[] {
  return t(key)
    .split(/(\{\w+\})/)
    .filter(Boolean)
    .map((text) => (/^\{\w+\}$/.test(text) ? { text: '', slot: text.slice(1, -1) } : { text }))
}
