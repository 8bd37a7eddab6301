import { expect, test } from 'vitest'
import { normalizeAnswer } from '@/core/portal/answer'
import { answerWith } from '@/test-portal'
import { choiceSearch, filterValues, isFormEmpty, readFilters } from './filter'

test.each([
  { form: {}, isEmpty: true, values: {} },
  { form: { post: '', progress: undefined }, isEmpty: true, values: {} },
  { form: { only_current: false }, isEmpty: false, values: {} },
  { form: { people: [] }, isEmpty: false, values: { people: [] } },
  { form: { all: 0, post: '0' }, isEmpty: false, values: { post: '0' } },
  {
    form: { day_temp: 'С 01.12.2026', 'day[from]': '2026-12-01', 'day[to]': undefined },
    isEmpty: false,
    values: { 'day[from]': '2026-12-01' },
  },
])('$form filters by $values', ({ form, isEmpty, values }) => {
  expect(isFormEmpty(form)).toBe(isEmpty)
  expect(filterValues(form)).toEqual(values)
})

test('a search for options cancels the one before it', async () => {
  const asked = answerWith({
    'GET /people': async () => ({ data: [{ id: 1, text: 'Анна <b>Соколова</b>' }] }),
  })
  const search = choiceSearch({ name: 'people', label: '', url: '/people', users: true })!
  const first = search('ан')
  const second = search('анна')
  await Promise.allSettled([first, second])
  expect(asked.map(({ signal }) => signal?.aborted)).toEqual([true, false])
  expect(await second).toMatchObject([{ value: 1, title: 'Анна <b>Соколова</b>', isText: true }])
})

test('only a choice of people shows avatars, also when the portal sends an empty `users`', () => {
  const sent = [null, undefined, false, true].map((users) => ({ name: '', label: '', users }))
  const read = readFilters(normalizeAnswer(sent) as Parameters<typeof readFilters>[0])
  expect(read.map(({ users }) => users)).toEqual([false, false, false, true])
})
