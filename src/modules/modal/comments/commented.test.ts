import { expect, test } from 'vitest'
import { commentedItem } from './commented'

test('comments are requested by the item’s summary or, if that has no keys, by its type and id', () => {
  const keysFor = (summary: { model?: string; id?: string | number }) =>
    Object.values(
      commentedItem({
        commentsData: { count: 2, url: '', ...summary },
        articleId: 36,
        articleType: 'dialogs',
      }),
    )
  expect(keysFor({ model: 'trainer/dialog', id: 'd5' })).toEqual(['trainer/dialog', 'd5'])
  expect(keysFor({ model: '', id: 0 })).toEqual(['dialog/dialog', 36])
})
