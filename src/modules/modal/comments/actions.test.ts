import { expect, test } from 'vitest'
import { allowedActions } from './actions'
import { comments, readComment } from './comment'

const file = { id: 1, name: 'План.pdf', link: '', size: 1 }

test.each([
  ['somebody’s', { author: { id: 2 } }, 'reply copy report'],
  ['one’s own', { author: { id: '5' } }, 'reply copy edit remove'],
  ['an old one of one’s own', { author: { id: 5 }, editable: false }, 'reply copy'],
  ['a sticker of one’s own', { author: { id: 5 }, type: 'sticker' }, 'reply remove'],
  ['somebody’s sticker', { author: { id: 2 }, type: 'sticker' }, 'reply report'],
  ['files without words', { author: { id: 2 }, text: null, files: [file] }, 'reply report'],
])('%s comment offers what can be done with it', (_, told, allowed) => {
  comments.put(readComment({ id: 1, publicationDate: '1', text: 'Да', ...told }))
  expect(allowedActions(comments.get(1)!, 5).join(' ')).toBe(allowed)
})
