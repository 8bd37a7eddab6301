import { expect, test } from 'vitest'
import { typedNumber } from './number'

const percent = { min: '0', max: '100' }

test.each([
  ['012', percent, '12'],
  ['150', percent, '100'],
  ['7.5', percent, '7'],
  ['1 250 300,75 ₽', { min: '0' }, '1250300'],
  ['1,250', { min: '0' }, '1250'],
  ['0', percent, ''],
  ['abc', percent, ''],
  ['-5', percent, ''],
  ['1', { min: '10' }, '1'],
  ['12,5 кг', {}, '12,5'],
  ['-3', {}, '-3'],
])('%s within %o is %s', (typed, bounds, kept) => {
  expect(typedNumber(typed, bounds)).toBe(kept)
})
