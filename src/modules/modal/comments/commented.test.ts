import { expect, test } from 'vitest'
import { commentedBy } from './commented'

test('comments are found where the portal files them; an item whose record doesn’t tell has its own', () => {
  const at = (named: { model?: string; id?: string | number }) =>
    Object.values(
      commentedBy({
        commentsData: { count: 2, url: '', ...named },
        articleId: 36,
        articleType: 'dialogs',
      }),
    )
  expect(at({ model: 'trainer/dialog', id: 'd5' })).toEqual(['trainer/dialog', 'd5'])
  expect(at({ model: '', id: 0 })).toEqual(['dialog/dialog', 36])
})
