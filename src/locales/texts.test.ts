import { expect, test } from 'vitest'
import { languages, type Language } from '@/core/texts/language'
import { pluralForm } from '@/core/texts/plural'
import type { TextTree } from '@/core/texts/tree'

type Texts = Map<string, string | string[]>

/** Texts that are the same in every language. */
const everywhere = new Set(['Русский', 'English', "O'zbek", 'Кыргызча', 'Ok', 'Scorm', 'SCORM'])

const files = import.meta.glob<TextTree>(['./*.json', '../modules/*/*/texts/*.json'], {
  eager: true,
  import: 'default',
})

/** The texts of each folder by language and dotted key. */
const folders = new Map<string, Record<Language, Texts>>()
for (const path of Object.keys(files)) {
  const folder = path.slice(0, path.lastIndexOf('/'))
  const inLanguage = (code: Language) => [code, flatten(files[`${folder}/${code}.json`] ?? {})]
  folders.set(folder, Object.fromEntries(languages.map(inLanguage)))
}

function flatten(tree: TextTree, prefix = '', found: Texts = new Map()): Texts {
  for (const [name, value] of Object.entries(tree)) {
    if (typeof value === 'string' || Array.isArray(value)) found.set(prefix + name, value)
    else flatten(value, `${prefix}${name}.`, found)
  }
  return found
}

const formsOf = (text: string | string[]) =>
  Array.isArray(text) ? text : text.split('|').map((form) => form.trim())

const placeholders = (text: string | string[] = '') =>
  [
    ...new Set(
      formsOf(text)
        .join(' ')
        .match(/\{\w+\}/g),
    ),
  ]
    .sort()
    .join(' ')

/** Collects what `fault` returns for each text, with its file and key. */
function faults(fault: (texts: Record<Language, Texts>, key: string, code: Language) => unknown) {
  return [...folders].flatMap(([folder, texts]) => {
    const keys = new Set(languages.flatMap((code) => [...texts[code].keys()]))
    return [...keys].flatMap((key) =>
      languages.flatMap((code) => {
        const found = fault(texts, key, code)
        return found ? [`${folder}/${code}.json ${key}: ${String(found)}`] : []
      }),
    )
  })
}

test('every text exists in all languages, with the same placeholders', () => {
  const found = faults((texts, key, code) => {
    const text = texts[code].get(key)
    if (text === undefined) return 'missing'
    const [here, inRussian] = [placeholders(text), placeholders(texts.ru.get(key))]
    return here !== inRussian && `has "${here}" where Russian has "${inRussian}"`
  })
  expect(found).toEqual([])
})

test('plural texts have a form for every count', () => {
  const found = faults((texts, key, code) => {
    const text = texts[code].get(key) ?? ''
    const forms = formsOf(text)
    if (Array.isArray(text)) return forms.length !== 3 && 'word forms are one, few, many'
    const lost = [0, 1, 2, 5].filter((n) => !forms[pluralForm(code, n, forms.length)])
    return forms.length > 1 && lost.length > 0 && `no form for ${lost.join(', ')}`
  })
  expect(found).toEqual([])
})

test('Russian and Kyrgyz are written in Cyrillic, English and Uzbek in Latin letters; oʻ and maʼno have no apostrophe', () => {
  const found = faults((texts, key, code) => {
    const foreign = formsOf(texts[code].get(key) ?? '').filter((form) => {
      const words = form.replaceAll(/\{\w+\}|<[^>]*>/g, '')
      if (everywhere.has(words)) return false
      const cyrillic = /\p{Script=Cyrillic}/u.test(words)
      if (code === 'uz' && /['‘’`]/.test(words)) return true
      return code === 'ru' || code === 'ky' ? /\p{L}/u.test(words) && !cyrillic : cyrillic
    })
    return foreign.join(' | ')
  })
  expect(found).toEqual([])
})

/**
 * Replaces calls of helpers like `const text = (key: string) => t(`group.${key}`)` by `t` with the full key.
 */
function expandHelpers(source: string): string {
  const shorthands = source.matchAll(
    /const (\w+) = \((\w+): string\) =>\s*t\(\s*`([^`]*)\$\{\2\}([^`]*)`/g,
  )
  return [...shorthands].reduce((text, [, name, , before, after]) => {
    const whole = (key: string) => `t(\`${before}${key}${after}\``
    return text.replaceAll(
      new RegExp(`(?<![\\w.])${name}\\((?:[^()'\`]*\\? '([\\w.-]+)' : )?'([\\w.-]+)'`, 'g'),
      (_, other: string | undefined, key: string) =>
        other ? `${whole(other)}, ${whole(key)}` : whole(key),
    )
  }, source)
}

test('every key in the code has its text', () => {
  const sources = import.meta.glob<string>(
    ['../**/*.{ts,vue}', '!../**/*.{test,demo}.*', '!../core/texts/portal-texts.ts'],
    { eager: true, import: 'default', query: '?raw' },
  )
  const keys = [...folders.values()].flatMap(({ ru }) => [...ru.keys()])
  const branches = new Set(keys.map((key) => key.split('.', 2).join('.')))
  const exists = (pattern: string) => keys.some((key) => new RegExp(pattern).test(key))

  const lost = Object.entries(sources).flatMap(([path, file]) => {
    const source = expandHelpers(file)
    const constants = new Map(
      [...source.matchAll(/const (\w+) = (['`])([\w.-]+)\2/g)].map(([, name, , text]) => [
        name,
        text,
      ]),
    )
    const literals = source.matchAll(
      /(\b(?:t|plural|wordForms|textPieces)\(\s*|i18n: )?(['`])((?:[\w.-]|\$\{[^}]*\})+)\2/g,
    )
    return [...literals].flatMap(([, call, , literal = '']) => {
      const key = literal.replace(/^\$\{(\w+)\}/, (whole, name) => constants.get(name) ?? whole)
      const pattern = `^${key.replaceAll('.', '\\.').replaceAll(/\$\{[^}]*\}/g, '.+')}`
      // A literal outside of such a call may be the prefix of several keys, or no key at all.
      const isKey = call ?? branches.has(key.split('.', 2).join('.'))
      return isKey && !exists(call ? `${pattern}$` : pattern) ? [`${path}: ${key}`] : []
    })
  })
  expect(lost).toEqual([])
})
