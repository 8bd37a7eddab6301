import { expect, test } from 'vitest'
import { addPage } from '../lists/paged'
import { newFeed, withCategories } from './feed'

test('loaded lists stay when categories change or an answer lists none', () => {
  const feed = newFeed<number>()
  addPage(feed[0]!.list, 1, { items: [1, 2], hasMore: false })
  const safety = { id: 5, title: 'Safety' }
  const withSafety = withCategories(feed, [safety])
  expect(withSafety.map(({ id, list }) => [id, list.page])).toEqual([
    [0, 1],
    [5, 0],
  ])
  addPage(withSafety[1]!.list, 1, { items: [2], hasMore: false })
  const withSales = withCategories(withSafety, [{ id: 3, title: 'Sales' }, safety])
  expect(withSales.map(({ id, list }) => [id, list.page])).toEqual([
    [0, 1],
    [3, 0],
    [5, 1],
  ])
  for (const none of [[], undefined, null]) expect(withCategories(withSales, none)).toBe(withSales)
})
