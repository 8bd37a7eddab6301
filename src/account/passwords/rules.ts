import type { PasswordSettings } from '@/core/portal/info'

const count = (text: string, signs: RegExp) => text.match(signs)?.length ?? 0
const digits = /\d/g
const specials = /[!-/:-@[-`{-~]/g

/** Counts letters of any alphabet; those without a case always count. */
function countCase(password: string, change: (sign: string) => string): number {
  const letters = password.replaceAll(digits, '').replaceAll(specials, '')
  return [...letters].filter((letter) => letter === change(letter)).length
}

/** How to measure a password for each of the portal's rules. */
const measures: Record<string, (password: string) => number> = {
  minLength: (password) => password.length,
  requireDigits: (password) => count(password, digits),
  requireUppercase: (password) => countCase(password, (letter) => letter.toUpperCase()),
  requireLowercase: (password) => countCase(password, (letter) => letter.toLowerCase()),
  requireSpecialChars: (password) => count(password, specials),
}

interface CheckedRule {
  name: string
  required: number
  isMet: boolean
}

/** Checks a password by the portal's rules. An unknown rule is never met. */
export function checkRules(password: string, settings: PasswordSettings | null): CheckedRule[] {
  return Object.entries(settings ?? {})
    .filter(([, required]) => required)
    .map(([name, value]) => {
      const required = Number(value)
      const measure = Object.hasOwn(measures, name) ? measures[name]! : () => Number.NaN
      return { name, required, isMet: measure(password) >= required }
    })
}
