import { enableAutoUnmount, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import QvInputSimple from './QvInputSimple.vue'
import QvQuestionTemplateOpen from './QvQuestionTemplateOpen.vue'
import QvQuestionTemplateScale from './QvQuestionTemplateScale.vue'
import QvProgressRange from './scales/QvProgressRange.vue'
import QvRange from './scales/QvRange.vue'

// Scales have timers that would run on after a test.
enableAutoUnmount(afterEach)

test.each([
  [119, ''],
  [120, '120/150'],
])('with %i of 150 characters the counter says "%s"', (length, counter) => {
  const value = 'я'.repeat(length)
  const input = mount(QvInputSimple, { props: { value, maxlength: 150, showLengthCounter: true } })
  expect(input.text()).toBe(counter)
})

test.each<[string, object, string[] | undefined]>([
  ['a text is trimmed', { value: ' Анна ' }, ['Анна']],
  ['a password keeps its spaces', { value: ' 1 ', type: 'password' }, undefined],
  ['a search is not repeated', { value: 'Анна ', inputmode: 'search' }, undefined],
  ['a number below the minimum is dropped', { value: '1', type: 'number', min: 10 }, ['']],
])('when a field is left, %s', async (_, props, emitted) => {
  const field = mount(QvInputSimple, { props })
  await field.get('input').trigger('blur')
  expect(field.emitted('update:value')?.[0]).toEqual(emitted)
})

test.each([
  ['12,5', ['1', '12', '12,', '12,5'], '12'],
  ['a new first digit', ['1050', '050', '2050'], '2050'],
])('an integer stays as it is typed until the field is left: %s', async (_, steps, number) => {
  const field = mount(QvInputSimple, { props: { type: 'number', min: 0 } })
  const input = field.get<HTMLInputElement>('input')
  for (const step of steps) {
    await input.setValue(step)
    expect(input.element.value).toBe(step)
  }
  await input.trigger('blur')
  expect(field.emitted('update:value')?.at(-1)).toEqual([number])
  expect(input.element.value).toBe(number)
})

test('a text stays when the parent doesn’t pass it back', async () => {
  const field = mount(QvInputSimple)
  await field.get('input').setValue('Анна')
  await field.setProps({ errors: ['Укажите фамилию'] })
  expect(field.get('input').element.value).toBe('Анна')
})

test('a field refers to its errors for screen readers', () => {
  const field = mount(QvInputSimple, { props: { label: 'Почта', errors: ['Укажите адрес'] } })
  const input = field.get('input')
  expect(input.attributes('aria-invalid')).toBe('true')
  expect(field.get(`#${input.attributes('aria-describedby')}`).text()).toBe('Укажите адрес')
})

test('a scale emits numbers, and null for its question mark', async () => {
  const scale = mount(QvRange, { props: { min: 1, max: 5, value: null } })
  await scale.get('input').setValue(2)
  await scale.get('input').setValue(0)
  expect(scale.emitted('choice')).toEqual([[2], [null]])
})

test('a scale highlights no number before it is answered; 0 is an answer', async () => {
  const question = mount(QvQuestionTemplateScale, { props: { question: { value: null } } })
  const chosen = () => question.findAll('.chosen').map((number) => number.text())
  expect(chosen()).toEqual([])
  await question.get('input').trigger('change')
  expect(question.emitted('changePickedAnswers')).toEqual([[{ value: 0, answered: true }]])
  expect(chosen()).toEqual(['0'])
})

test('fireworks show when the user reaches a goal, not when it is set from outside', async () => {
  vi.useFakeTimers()
  const goal = mount(QvProgressRange, { props: { value: 90 } })
  const firework = () => goal.find('.progress-firework').exists()
  await goal.get('input[type=range]').setValue(100)
  expect(goal.emitted('change')).toEqual([[100]])
  expect([firework(), goal.find('input[type=range]').exists()]).toEqual([true, false])
  await vi.advanceTimersByTimeAsync(1800)
  expect(firework()).toBe(false)

  await goal.setProps({ value: 40 })
  await goal.setProps({ value: 100 })
  expect(firework()).toBe(false)
  vi.useRealTimers()
})

test.for([
  [{}, '99999999999', 9_999_999_999],
  [{ maxLength: 4 }, '99999', 9999],
  [{ overfulfillment: false }, '150', 100],
  [{}, '12,5', 12],
  [{}, '012', 12],
] as const)('with %o a typed %s becomes %i', async ([props, typed, progress]) => {
  const goal = mount(QvProgressRange, { props: { value: 0, ...props } })
  const field = goal.get<HTMLInputElement>('input[type=text]')
  for (const key of typed) await field.setValue(field.element.value + key)
  await field.trigger('blur')
  expect(goal.emitted('change')).toEqual([[progress]])
})

test('clearing the text clears the answer', async () => {
  const question = { id: 3, value: 'Да' }
  const answer = mount(QvQuestionTemplateOpen, { props: { question } })
  await answer.get('textarea').setValue('Нет')
  await answer.get('textarea').setValue('')
  expect(answer.emitted('changePickedAnswers')).toEqual([
    [{ id: 3, value: 'Нет', answered: true }],
    [{}],
  ])
})

test('Enter on an unanswered scale answers 0', async () => {
  const scale = mount(QvQuestionTemplateScale, { props: { question: { id: 7 } } })
  const field = scale.get('[type=range]')
  expect(field.attributes('aria-valuetext')).toBe('Нет ответа')
  await field.trigger('keydown', { key: 'Enter' })
  expect(scale.emitted('changePickedAnswers')).toEqual([[{ id: 7, value: 0, answered: true }]])
  expect(field.attributes('aria-valuetext')).toBe('0')
})
