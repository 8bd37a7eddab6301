import { mount } from '@vue/test-utils'
import { expect, test } from 'vitest'
import {
  answerableType,
  comparisonOf,
  isAnswered,
  type AnswerValue,
  type Question,
} from './question'
import QvQuestion from './QvQuestion.vue'

test.each<[string, AnswerValue | undefined, boolean]>([
  ['evaluation', 0, true],
  ['evaluation', null, false],
  ['standard', [], false],
  ['open', '', false],
  ['sorting', undefined, true],
])('%s is answered by %j: %s', (type, value, isEnough) => {
  expect(isAnswered({ type }, value)).toBe(isEnough)
})

test('texts are matched before pictures', () => {
  const comparisonList = [{ id: 7, image: 'map.png' }]
  const question: Question = { type: 'matching', texts: ['Юг', 'Север'], comparisonList }
  expect(comparisonOf(question)).toEqual([
    { id: 0, text: 'Юг' },
    { id: 1, text: 'Север' },
  ])
  expect(comparisonOf({ ...question, texts: [] })).toEqual(comparisonList)
})

test('a question of an unknown type can be answered', () => {
  const answers = [{ id: 1, text: 'Юг' }]
  const types = ['matching_text', 'hologram'].map((type) => answerableType({ type, answers }))
  expect(types).toEqual(['matching_text', 'standard'])
  expect(answerableType({ type: 'hologram', answers: [] })).toBe('open')
})

test.each(['button', 'image'])(
  'a tap on an address in a %s chooses it, as it is no link',
  (type) => {
    const answers = [{ id: 1, text: 'www.bank.example' }]
    const question = mount(QvQuestion, { props: { question: { type, answers } } })
    expect(question.text()).toContain('www.bank.example')
    expect(question.find('a').exists()).toBe(false)
  },
)
