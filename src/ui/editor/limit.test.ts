import { expect, test } from 'vitest'
import { countCharacters, isTypingRefused } from './limit'

test.each([
  [' три \n', 0, 3],
  ['три', 2, 5],
  ['😀', 0, 2],
  ['\uFEFF', 0, 0],
])('"%s" with %i pictures has the length %i', (text, pictures, count) => {
  expect(countCharacters(text, pictures)).toBe(count)
})

test.each([
  ['insertText', { isFull: true }, true],
  ['insertParagraph', { isFull: true }, true],
  ['insertParagraph', { isEmpty: true }, true],
  ['insertText', { isEmpty: true }, false],
  ['deleteContentBackward', { isFull: true }, false],
  ['insertFromPaste', { isFull: true }, false],
])('%s into %o is refused: %s', (inputType, state, isRefused) => {
  expect(isTypingRefused(inputType, state)).toBe(isRefused)
})
