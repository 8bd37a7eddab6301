import { expect, test } from 'vitest'
import { emptyForm, isComplete, sentForm } from './form'
import { nextSort, sorts, unsorted } from './sort'

test('the same sort again turns the order around, another one starts with the greatest', () => {
  const [reset, date, views] = sorts
  let active = unsorted
  const orders = [views!, views!, views!, date!, reset!].map((chosen) => {
    active = nextSort(active, chosen)
    return `${active.sort} ${active.order}`.trim()
  })
  expect(orders).toEqual(['views DESC', 'views ASC', 'views DESC', 'date DESC', ''])
})

test.each([
  ['<p>Привет</p>', true],
  ['<p>&nbsp; </p><p></p>', false],
  ['<p><img src="/1.png"></p>', true],
])('a post with the text %s is complete: %s', (text, expected) => {
  expect(isComplete({ ...emptyForm(), title: 'Пирог', summary: 'Рецепт', text })).toBe(expected)
})

test('a post that nobody may read yet is sent without "active", not with "false"', () => {
  expect(sentForm({ ...emptyForm(), active: false }).active).toBeNull()
})
