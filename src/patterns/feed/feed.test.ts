import { expect, test } from 'vitest'
import { addPage } from '../lists/paged'
import { newFeed, withCategories } from './feed'

test('a category that the address asks for first keeps its list once the others are told', () => {
  const feed = newFeed<number>()
  feed[0]!.id = '5'
  addPage(feed[0]!.list, 1, { items: [1, 2], hasMore: false })
  const told = [
    { id: 3, title: 'Sales' },
    { id: 5, title: 'Safety' },
  ]
  const pages = (ids: unknown) =>
    withCategories(feed, told, ids as number).map(({ id, list }) => [id, list.page])
  expect(pages('5')).toEqual([
    [0, 0],
    [3, 0],
    ['5', 1],
  ])
  // A portal without categories has one list, which holds all. So has a feed that waits for them.
  for (const none of [[], undefined])
    expect(withCategories(feed, none, '5')).toMatchObject([{ id: 0, list: { page: 0 } }])
  const known = withCategories(feed, told, '5')
  expect(withCategories(known, undefined, 0), 'an answer without them').toBe(known)
  expect(withCategories(known, [], '5'), 'that of a single category').toBe(known)
})
