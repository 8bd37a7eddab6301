import { expect, test } from 'vitest'
import { isSimplified } from './simplified'

test.each([
  ['a colour', '<p style="color: red">a</p>', '<p>a</p>', true],
  ['a link', '<p><a href="/x">a</a></p>', '<p>a</p>', true],
  ['a picture', '<p>a<img src="/1.png"></p>', '<p>a</p>', true],
  ['a space and a class', '<p class="x" style="margin: 0">a </p>', '<p>a</p>', false],
])('if the editor removes %s, the user is asked: %s', (_part, before, after, isAsked) => {
  expect(isSimplified(before, after)).toBe(isAsked)
})
