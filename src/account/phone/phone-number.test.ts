import { expect, test } from 'vitest'
import { moveNumber, typeNumber } from './phone-number'

/** "|" is the caret. */
function type(marked: string, country: 'RU' | 'KG' = 'RU') {
  const {
    text,
    country: found,
    caret,
  } = typeNumber(marked.replace('|', ''), country, marked.indexOf('|'))
  return `${found} ${text.slice(0, caret)}|${text.slice(caret)}`
}

test.each([
  ['+7900|', 'RU +7 900|'],
  ['+79005551037|', 'RU +7 900 555 10 37|'],
  // With the national prefix 8, also after the given code.
  ['89005551037|', 'RU +7 900 555 10 37|'],
  ['+789005551037|', 'RU +7 900 555 10 37|'],
  ['8 (900) 555-10|', 'RU 8 (900) 555-10|'],
  ['5|+996', 'KG +996 5|'],
  // With its own "+" in a field that has the code already.
  ['+7+|', 'RU +|'],
  ['+|+7', 'RU +|'],
  ['+7+79005551037|', 'RU +7 900 555 10 37|'],
  ['+7 +996 555 123 456|', 'KG +996 555 123 456|'],
  ['+79005551037|+7', 'RU +7 900 555 10 37|'],
  ['+7 900+| 555', 'RU +7 900| 555'],
  // The number changes the country, also to one with the same code.
  ['+996555123456|', 'KG +996 555 123 456|'],
  ['+77011234567|', 'KZ +7 701 123 4567|'],
  ['+1|', 'US +1|'],
  // The caret stays after its digit when a digit in the middle is deleted.
  ['+7 90|555 10 37', 'RU +7 90|5 551 03 7'],
  // A deleted blank comes back after the caret, so that the next backspace deletes the digit.
  ['+7 900 555|10 37', 'RU +7 900 555| 10 37'],
])('%s becomes %s', (typed, expected) => {
  expect(type(typed)).toBe(expected)
})

test('choosing another country changes the code and keeps the digits', () => {
  expect(moveNumber('+7', 'KG')).toBe('+996')
  expect(moveNumber('+7 555 123 456', 'KG')).toBe('+996 555 123 456')
})
