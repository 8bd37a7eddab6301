import { beforeEach, expect, test } from 'vitest'
import { computed } from 'vue'
import { normalizeAnswer } from '@/core/portal/answer'
import { language } from './language'
import { formatNumber, ordinal } from './numbers'
import { pluralForm, wordDeclension } from './plural'
import { portalTextTree } from './portal-texts'
import { addTexts, loadLanguage, plural, setTexts, t, textPieces, wordFor } from './texts'
import { mergeTexts } from './tree'

beforeEach(() => {
  language.value = 'ru'
  setTexts('ru', 'modules', { demo: { hello: 'Привет, {name}', group: { a: 'А' } } })
  setTexts('en', 'modules', { demo: { hello: 'Hello, {name}' } })
  setTexts('ru', 'portal', {})
})

test('a text comes from the chosen language, then from Russian, then shows its key', () => {
  language.value = 'en'
  expect(t('demo.hello', { name: 'Ann' })).toBe('Hello, Ann')
  expect(t('demo.group.a')).toBe('А')
  expect(t('demo.none')).toBe('demo.none')
})

test('a language that loads while modules add their texts gets them, too', async () => {
  const loading = loadLanguage('uz')
  await addTexts('modules', (code) => Promise.resolve({ demo: { hello: `Salom (${code})` } }))
  await loading
  language.value = 'uz'
  expect(t('demo.hello')).toBe('Salom (uz)')
})

test('a text that is still loading is empty and shows once it has come', () => {
  language.value = 'ky'
  void addTexts('modules', () => new Promise(() => {}))
  void addTexts('home', () => Promise.resolve({}))
  const shown = computed(() => t('late.title'))
  expect(shown.value).toBe('')
  setTexts('ky', 'modules', { late: { title: 'Кийинчерээк' } })
  expect(shown.value).toBe('Кийинчерээк')
  expect(t('late.none')).toBe('late.none')
})

test('texts of the portal override the app’s and are shown literally', () => {
  const odd = 'a@b.c | {x} {name} @:demo.hello 100% $& $1'
  const texts = portalTextTree({
    mobile: { 'demo.hello': odd, demo: 'no group', 'menu.views.MenuSlide.itemQuiz': 'single' },
    modules: { quiz: '&laquo;Опросы&raquo;', unknown: 'x', constructor: 'y' },
  })
  setTexts('ru', 'portal', texts)
  expect(t('demo.hello')).toBe(odd)
  expect(t('demo.hello', { name: '$&' })).toBe(odd.replace('{name}', () => '$&'))
  expect(t('demo.group.a')).toBe('А')
  expect(t('menu.views.MenuSlide.itemQuiz')).toBe('«Опросы»')
  expect(t('quiz.basic.polls')).toBe('«Опросы»')
  setTexts('ru', 'portal', portalTextTree({ mobile: { 'demo.group.a': '' } }))
  expect(t('demo.group.a')).toBe('')
})

test('a module without a title from the portal keeps the app’s', () => {
  const { modules } = normalizeAnswer(
    JSON.parse('{"modules":{"rating":null,"news":null,"team":null}}'),
  )
  expect(portalTextTree({ modules })).toEqual({})
})

test('the portal can override single forms of a word', () => {
  setTexts('ru', 'modules', { points: ['балл', 'балла', 'баллов'] })
  setTexts('ru', 'portal', portalTextTree({ mobile: { 'points.0': 'коин', 'points.2': 'коинов' } }))
  expect([1, 2, 5].map((n) => wordFor('points', n))).toEqual(['коин', 'балла', 'коинов'])
})

test('a key of the portal can’t change prototypes', () => {
  mergeTexts(
    portalTextTree({ mobile: { '__proto__.polluted': 'x', 'constructor.prototype.p': 'x' } }),
  )
  expect(({} as Record<string, unknown>).polluted).toBeUndefined()
  expect(({} as Record<string, unknown>).p).toBeUndefined()
})

test('plural forms follow each language and the last two digits', () => {
  const counts = [0, 1, 3, 5, 11, 12, 21, 111, 0.5]
  const forms = (of: 'ru' | 'en', number: number) => counts.map((n) => pluralForm(of, n, number))
  expect(forms('ru', 4)).toEqual([0, 1, 2, 3, 3, 3, 1, 3, 2])
  expect(forms('ru', 3)).toEqual([0, 1, 2, 2, 2, 2, 1, 2, 2])
  expect(forms('en', 3)).toEqual([0, 1, 2, 2, 2, 2, 2, 2, 2])
  expect(forms('en', 2)).toEqual([1, 0, 1, 1, 1, 1, 1, 1, 1])
  const words = [0, 1, 2, 5, 11, 14, 21, 111, 122, 7.5].map((n) =>
    wordDeclension(n, ['балл', 'балла', 'баллов']),
  )
  expect(words.join(' ')).toBe('баллов балл балла баллов баллов баллов балл баллов балла балла')
  language.value = 'en'
  const points = [0, 1, 2, 21].map((n) => wordDeclension(n, ['point', 'points', 'points']))
  expect(points.join(' ')).toBe('points point points points')
  language.value = 'ru'
  setTexts('ru', 'modules', { likes: 'Никому | {n} лайк | {n} лайка | {n} лайков' })
  expect([0, 1, 3, 5, 1240].map((n) => plural('likes', n))).toEqual([
    'Никому',
    '1 лайк',
    '3 лайка',
    '5 лайков',
    '1\u00A0240 лайков',
  ])
})

test('textPieces splits a text at its placeholders', () => {
  setTexts('ru', 'modules', { consent: 'Согласен с {rules} и {policy}' })
  expect(textPieces('consent').map(({ slot, text }) => slot ?? text)).toEqual([
    'Согласен с ',
    'rules',
    ' и ',
    'policy',
  ])
})

test.each([
  ['ru', 'этап.', '2 этап.'],
  ['en', 'Stage.', 'Stage 2.'],
  ['en', 'round', 'Round 2'],
  ['en', ' course. ', 'Course 2.'],
  ['ky', '-этап. ', '2-\u2060этап.'],
  ['uz', 'bosqich.', '2-\u2060bosqich.'],
] as const)('in %s the second "%s" is "%s"', (code, word, text) => {
  language.value = code
  expect(ordinal(2, word)).toBe(text)
})

test('formatNumber accepts null and texts of the portal', () => {
  const sent = JSON.parse('[1240, 0, null, "85%"]') as (number | null)[]
  expect(sent.map(formatNumber)).toEqual(['1\u00a0240', '0', '', '85%'])
})
