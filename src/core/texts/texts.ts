import { shallowReactive, toRaw } from 'vue'
import ru from '@/locales/ru.json'
import { build } from '@/core/build'
import { fallbackLanguage, language, type Language } from './language'
import { formatNumber } from './numbers'
import { pluralForm, wordDeclension } from './plural'
import { findText, mergeTexts, type TextTree } from './tree'

/**
 * Where a language's texts come from, later layers winning: the app's own, those of the modules that home
 * shows, of all others, and what the portal says instead.
 */
const order = ['core', 'home', 'modules', 'portal'] as const
type Layer = (typeof order)[number]
type Load = (language: Language) => Promise<TextTree>

const layers: Partial<Record<Language, Partial<Record<Layer, TextTree>>>> = { ru: { core: ru } }
const texts = shallowReactive<Partial<Record<Language, TextTree>>>({ ru })
/** Something on the screen was asked for before its text was there. */
let hasGaps = false

export function setTexts(of: Language, layer: Layer, tree: TextTree): void {
  const all = (layers[of] ??= {})
  all[layer] = tree
  const [own, portal] = [order.slice(0, -1).map((name) => all[name]), all.portal]
  const laid = build.preferBuiltInTexts ? mergeTexts(portal, ...own) : mergeTexts(...own, portal)
  // Texts that only join the others change nothing that is shown: home isn't drawn anew for them.
  const isShown = hasGaps || layer === 'portal'
  if (isShown) texts[of] = laid
  else toRaw(texts)[of] = laid
}

/** The next portal has words of its own. */
export function forgetPortalTexts(): void {
  for (const code of Object.keys(layers) as Language[]) setTexts(code, 'portal', {})
}

const coreTexts: Record<Exclude<Language, 'ru'>, () => Promise<{ default: TextTree }>> = {
  en: () => import('@/locales/en.json'),
  ky: () => import('@/locales/ky.json'),
  uz: () => import('@/locales/uz.json'),
}

/** What every language comes with. The modules' texts join when the app first asks for them. */
const loads = new Map<Layer, Load>([
  ['core', async (code) => (code === 'ru' ? ru : (await coreTexts[code]()).default)],
])

async function loadLayer(code: Language, layer: Layer): Promise<void> {
  if (layers[code]?.[layer]) return
  const tree = await loads.get(layer)!(code)
  if (!layers[code]?.[layer]) setTexts(code, layer, tree)
}

/** Makes a language ready to be shown, with all that the app has asked for. */
export async function loadLanguage(code: Language): Promise<void> {
  const missing = [...loads.keys()].filter((layer) => !layers[code]?.[layer])
  if (missing.length === 0) return
  await Promise.all(missing.map((layer) => loadLayer(code, layer)))
  // The app asked for more only meanwhile.
  await loadLanguage(code)
}

/** From here on every language comes with these texts, too. Whoever needs them waits for no others. */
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

/** Only names that have a value are filled in: any other brace belongs to the text itself. */
function fill(text: string, values: Record<string, unknown>): string {
  return text.replaceAll(/\{(\w+)\}/g, (whole, name: string) =>
    Object.hasOwn(values, name) ? String(values[name]) : whole,
  )
}

/** The modules' texts are still on their way: what lacks one stands without it for that moment. */
const areOnTheirWay = () => loads.has('home') && !layers[language.value]?.modules

/** The text of a key in the chosen language; a key without a text shows itself. */
export function t(key: string, values?: Record<string, unknown>): string {
  const found = lookUp(key)
  if (found === undefined) return areOnTheirWay() ? '' : key
  const text = Array.isArray(found) ? found.join(' ') : found
  return values ? fill(text, values) : text
}

/** The text for a word of the portal, as a status; nothing for one that came later than this app. */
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

interface TextPiece {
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
