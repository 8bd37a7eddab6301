import { expect, test } from 'vitest'
import { emptyForm, isComplete, sentForm } from './form'
import { blogPosts, putBlogPosts } from './post'
import { nextSort, sorts, unsorted } from './sort'

test('choosing the same sort again reverses it, another one starts descending', () => {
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

test('a hidden post is sent without "active", not with "false"', () => {
  expect(sentForm({ ...emptyForm(), active: false }).active).toBeNull()
})

test('a list doesn’t overwrite the full text and gallery of a post', () => {
  putBlogPosts([
    { id: 1, isFullRecord: true, text: '<p>Пирог</p>', gallery: [{ id: 2, link: '/2.png' }] },
  ])
  putBlogPosts([{ id: 1, text: '', gallery: [], counters: { views: { views: 8 } } }])
  expect(blogPosts.get(1)).toMatchObject({ text: '<p>Пирог</p>', gallery: [{ id: 2 }], views: 8 })
})
