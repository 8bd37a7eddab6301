import type { PasswordSettings } from '@/core/portal/info'

const count = (text: string, signs: RegExp) => text.match(signs)?.length ?? 0
const digits = /\d/g
const specials = /[!-/:-@[-`{-~]/g

/** Letters of any alphabet; what has no case counts as either. */
function countCase(password: string, change: (sign: string) => string): number {
  const letters = password.replaceAll(digits, '').replaceAll(specials, '')
  return [...letters].filter((letter) => letter === change(letter)).length
}

/** How much a password has of what the portal may ask for. */
const measures: Record<string, (password: string) => number> = {
  minLength: (password) => password.length,
  requireDigits: (password) => count(password, digits),
  requireUppercase: (password) => countCase(password, (letter) => letter.toUpperCase()),
  requireLowercase: (password) => countCase(password, (letter) => letter.toLowerCase()),
  requireSpecialChars: (password) => count(password, specials),
}

interface CheckedRule {
  name: string
  wanted: number
  isMet: boolean
}

/** The portal's rules in its order. One that the app doesn't know is never met. */
export function checkRules(password: string, settings: PasswordSettings | null): CheckedRule[] {
  return Object.entries(settings ?? {})
    .filter(([, wanted]) => wanted)
    .map(([name, value]) => {
      const wanted = Number(value)
      const measure = Object.hasOwn(measures, name) ? measures[name]! : () => Number.NaN
      return { name, wanted, isMet: measure(password) >= wanted }
    })
}
