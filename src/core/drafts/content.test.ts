import { expect, test } from 'vitest'
import { contentOf } from './content'

const before = {
  title: 'Витрина',
  text: '<p>Три</p><p>лампы</p>',
  images: [{ id: 1, image: '/1.png' }],
}

test.each([
  ['a word set in bold', { text: '<p>Три</p><p><strong>лампы</strong></p>' }, false],
  ['a new line between paragraphs', { text: '<p>Три</p>\n<p>лампы</p>' }, false],
  ['another word', { text: '<p>Две</p><p>лампы</p>' }, true],
  ['a picture in the text', { text: '<p>Три</p><p>лампы</p><img src="/1.png">' }, true],
  ['a picture taken away', { images: [] }, true],
  ['another link to the same picture', { images: [{ id: '1', image: '/1.png?key=2' }] }, false],
])('%s: whether the form counts as changed', (_what, change, isChanged) => {
  expect(contentOf({ ...before, ...change }) !== contentOf(before)).toBe(isChanged)
})

test('a picture is the same after its portal has moved', () => {
  const [here, there] = ['https://a.example', 'https://b.example'].map((portal) =>
    contentOf({ text: `<p>Три лампы</p><img src="${portal}/1.png">` }),
  )
  expect(here).toBe(there)
})
