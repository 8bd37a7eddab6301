import { shallowReactive, toRaw } from 'vue'
import ru from '@/locales/ru.json'
import { build } from '@/core/build'
import { fallbackLanguage, language, type Language } from './language'
import { formatNumber } from './numbers'
import { pluralForm, wordDeclension } from './plural'
import { findText, mergeTexts, type TextTree } from './tree'

/** The sources of a language's texts; later ones override. `home` are the modules on the home page. */
const order = ['core', 'home', 'modules', 'portal'] as const
type Layer = (typeof order)[number]
type Load = (language: Language) => Promise<TextTree>

const layers: Partial<Record<Language, Partial<Record<Layer, TextTree>>>> = { ru: { core: ru } }
const texts = shallowReactive<Partial<Record<Language, TextTree>>>({ ru })
/** A text was missing: components have to render again when more texts come. */
let hasGaps = false

export function setTexts(code: Language, layer: Layer, tree: TextTree): void {
  const all = (layers[code] ??= {})
  all[layer] = tree
  const [own, portal] = [order.slice(0, -1).map((name) => all[name]), all.portal]
  const merged = build.preferBuiltInTexts ? mergeTexts(portal, ...own) : mergeTexts(...own, portal)
  // `toRaw`: added texts change nothing on the screen, and rendering home again takes a slow phone 0.1 s or more.
  const hasChanged = hasGaps || layer === 'portal'
  if (hasChanged) texts[code] = merged
  else toRaw(texts)[code] = merged
}

export function forgetPortalTexts(): void {
  for (const code of Object.keys(layers) as Language[]) setTexts(code, 'portal', {})
}

const coreTexts: Record<Exclude<Language, 'ru'>, () => Promise<{ default: TextTree }>> = {
  en: () => import('@/locales/en.json'),
  ky: () => import('@/locales/ky.json'),
  uz: () => import('@/locales/uz.json'),
}

/** How to load each layer. `addTexts` adds those of the modules. */
const loads = new Map<Layer, Load>([
  ['core', async (code) => (code === 'ru' ? ru : (await coreTexts[code]()).default)],
])

async function loadLayer(code: Language, layer: Layer): Promise<void> {
  if (layers[code]?.[layer]) return
  const tree = await loads.get(layer)!(code)
  if (!layers[code]?.[layer]) setTexts(code, layer, tree)
}

/** Loads all layers of a language. */
export async function loadLanguage(code: Language): Promise<void> {
  const missing = [...loads.keys()].filter((layer) => !layers[code]?.[layer])
  if (missing.length === 0) return
  await Promise.all(missing.map((layer) => loadLayer(code, layer)))
  // `addTexts` may have added a layer meanwhile.
  await loadLanguage(code)
}

/** Adds a layer to all languages and loads it for the current one. */
export async function addTexts(layer: 'home' | 'modules', load: Load): Promise<void> {
  loads.set(layer, load)
  await loadLayer(language.value, layer)
}

function lookUp(key: string): string | string[] | undefined {
  const chosen = texts[language.value]
  const found = chosen && findText(chosen, key)
  if (found !== undefined) return found
  hasGaps = true
  return findText(texts[fallbackLanguage]!, key)
}

/** Fills in placeholders that have a value. Other braces are text. */
function fill(text: string, values: Record<string, unknown>): string {
  return text.replaceAll(/\{(\w+)\}/g, (whole, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : whole,
  )
}

const areModuleTextsLoading = () => loads.has('home') && !layers[language.value]?.modules

/** The text of a key in the current language. A missing one gives the key, or an empty text while texts load. */
export function t(key: string, values?: Record<string, unknown>): string {
  const found = lookUp(key)
  if (found === undefined) return areModuleTextsLoading() ? '' : key
  const text = Array.isArray(found) ? found.join(' ') : found
  return values ? fill(text, values) : text
}

/** For keys with a value of the portal, as a status: an empty text if the app doesn't know it. */
export const textIfKnown = (key: string): string => (lookUp(key) === undefined ? '' : t(key))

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

/** The forms of a word: a list, or a text with "|" between them. */
export function wordForms(key: string): readonly string[] {
  const found = lookUp(key)
  return Array.isArray(found) ? found : (found ?? key).split('|').map((form) => form.trim())
}

/** The word for a count: 1 балл, 2 балла. Its forms are a list or single texts. */
export function wordFor(key: string, count: number): string {
  const named = (form: string) => String(lookUp(`${key}.${form}`) ?? t(`${key}_${form}`))
  const isList = lookUp(key) !== undefined
  return wordDeclension(
    count,
    isList ? wordForms(key) : ['singular', 'couple', 'plural'].map(named),
  )
}

/** Lowercases the first letter, for use inside a sentence: "Изменено вчера в 20:00". */
export const lowerFirst = (text: string) => text.charAt(0).toLowerCase() + text.slice(1)

interface TextPiece {
  text: string
  /** The name, if the piece is a placeholder. */
  slot?: string
}

/** Splits a text at its placeholders, for sentences with buttons or links inside. */
export function textPieces(key: string): TextPiece[] {
  return t(key)
    .split(/(\{\w+\})/)
    .filter(Boolean)
    .map((text) => (/^\{\w+\}$/.test(text) ? { text: '', slot: text.slice(1, -1) } : { text }))
}
