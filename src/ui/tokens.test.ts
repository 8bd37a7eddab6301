import { readdirSync, readFileSync } from 'node:fs'
import { expect, test } from 'vitest'

const files = readdirSync('src', { recursive: true, encoding: 'utf8' }).filter(
  (file) => /\.(vue|ts|css)$/.test(file) && !file.endsWith('.test.ts'),
)
const sources = files.map((file) => [file, readFileSync(`src/${file}`, 'utf8')] as const)
const tokens = new Set(
  sources.flatMap(([, source]) =>
    [...source.matchAll(/(--qv-[a-z\d-]+)['"\]]*:/g)].map(([, name]) => name!),
  ),
)
const colours = new Set([...tokens].map((name) => /^--qv-color-([a-z]+)-\d+$/.exec(name)?.[1]))

/** Browsers don't warn of an unknown variable: text could become white on white. */
test('every used colour, space and radius exists, also in composed names', () => {
  const missing = sources.flatMap(([file, source]) => {
    const plain = [...source.matchAll(/var\((--qv-[a-z\d-]+)[,)]/g)].map(([, name]) => name!)
    // The colours of a composed name are strings in the same file.
    const composed = [...source.matchAll(/--qv-color-\$\{.*?\}(-\d+)/g)].flatMap(([, step]) =>
      [...source.matchAll(/'([a-z]+)'/g)]
        .filter(([, word]) => colours.has(word))
        .map(([, word]) => `--qv-color-${word}${step}`),
    )
    return [...plain, ...composed]
      .filter((name) => !tokens.has(name))
      .map((name) => `${file}: ${name}`)
  })
  expect(missing).toEqual([])
})
