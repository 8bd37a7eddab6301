import { expect, test } from 'vitest'
import { allowedActions } from './actions'
import { comments, readComment } from './comment'

const file = { id: 1, name: 'План.pdf', link: '', size: 1 }

test.each([
  ['another user’s comment', { author: { id: 2 } }, 'reply copy report'],
  ['the user’s own comment', { author: { id: '5' } }, 'reply copy edit remove'],
  [
    'an own comment that is no longer editable',
    { author: { id: 5 }, editable: false },
    'reply copy',
  ],
  ['an own sticker', { author: { id: 5 }, type: 'sticker' }, 'reply remove'],
  ['another user’s sticker', { author: { id: 2 }, type: 'sticker' }, 'reply report'],
  ['files without text', { author: { id: 2 }, text: null, files: [file] }, 'reply report'],
])('lists the actions for %s', (_, fields, allowed) => {
  comments.put(readComment({ id: 1, publicationDate: '1', text: 'Да', ...fields }))
  expect(allowedActions(comments.get(1)!, 5).join(' ')).toBe(allowed)
})
