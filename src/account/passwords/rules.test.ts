import { expect, test } from 'vitest'
import { checkRules } from './rules'

const all = {
  minLength: 8,
  requireDigits: 1,
  requireUppercase: 2,
  requireLowercase: 2,
  requireSpecialChars: 1,
}

test.each([
  ['', all, ''],
  ['Пароль1', all, 'requireDigits requireLowercase'],
  ['ПАроль1!', all, Object.keys(all).join(' ')],
  ['12345678', { ...all, minLength: 0 }, 'requireDigits'],
  ['x', { minLength: '0' }, 'minLength'],
  ['Anything at all 1!', { toString: 1, requireNovelty: 1 }, ''],
  ['x', null, ''],
])('"%s" under %j meets "%s"', (password, settings, met) => {
  const rules = checkRules(password, settings as Record<string, number> | null)
  const names = rules.filter(({ isMet }) => isMet).map(({ name }) => name)
  expect(names.join(' ')).toBe(met)
})
