import {
  AsYouType,
  getCountries,
  getCountryCallingCode,
  parsePhoneNumberFromString,
  type CountryCode,
} from 'libphonenumber-js/min'

export type { CountryCode }

interface TypedNumber {
  text: string
  country: CountryCode
  caret: number
}

export const isCountry = (code: unknown): code is CountryCode =>
  getCountries().includes(code as CountryCode)

export const diallingCode = (country: CountryCode) => `+${getCountryCallingCode(country)}`

/** Formats a number while it is typed, and turns 8 900 … into +7 900 … once it is complete. */
export function typeNumber(typed: string, country: CountryCode, caret = typed.length): TypedNumber {
  const plus = typed.lastIndexOf('+')
  if (typed.indexOf('+') < plus) {
    const [rest, at] = withoutSecondPlus(typed, country, caret)
    return typeNumber(rest, country, at)
  }
  // The digits were typed before the given code.
  if (plus > 0) return typeNumber(typed.slice(plus) + typed.slice(0, plus), country)
  const number = parsePhoneNumberFromString(typed, country)
  if (number?.isValid()) {
    const text = number.formatInternational()
    return { text, country: number.country ?? country, caret: caretIn(text, typed, caret) }
  }
  const digits = typed.replaceAll(/[^\d+]/g, '')
  if (!digits.startsWith('+')) return { text: typed, country, caret }
  const writer = new AsYouType()
  const text = writer.input(digits)
  return { text, country: countryOf(writer, country), caret: caretIn(text, typed, caret) }
}

/** A second "+" begins a whole new number, which replaces the old one. */
function withoutSecondPlus(typed: string, country: CountryCode, caret: number): [string, number] {
  const start = typed.lastIndexOf('+', Math.max(caret - 1, 0))
  const added = start < 0 ? '' : typed.slice(start, caret)
  const isOnlyCode = `+${typed.replaceAll(/\D/g, '')}` === diallingCode(country)
  if (/\d/.test(added) || isOnlyCode) return [added || '+', added.length || 1]
  // A "+" within a number was typed by mistake.
  const rest = `+${typed.replaceAll('+', '')}`
  return [rest, rest.length - typed.slice(caret).replaceAll('+', '').length]
}

/** Several countries share a code: keeps the current one unless the number belongs to another. */
function countryOf(writer: AsYouType, country: CountryCode): CountryCode {
  const code = writer.getCallingCode()
  if (!code || code === getCountryCallingCode(country)) return writer.getCountry() ?? country
  const sharing = getCountries().filter((other) => getCountryCallingCode(other) === code)
  const main = { 1: 'US', 7: 'RU', 44: 'GB' }[code] as CountryCode | undefined
  return writer.getCountry() ?? main ?? sharing[0] ?? country
}

/** Keeps the caret after the same digit, counted from the end, as the beginning may have changed. */
function caretIn(text: string, typed: string, caret: number): number {
  let behind = typed.slice(caret).replaceAll(/\D/g, '').length
  let place = text.length
  while (place > 0 && behind > 0) if (/\d/.test(text[--place]!)) behind -= 1
  while (/[ -]/.test(text[place - 1] ?? '')) place -= 1
  return place
}

/** Changes the country code of a number. */
export function moveNumber(text: string, to: CountryCode): string {
  const number = parsePhoneNumberFromString(text)
  const rest = number?.nationalNumber ?? text.replace(/^\+\d*/, '')
  return typeNumber(`${diallingCode(to)}${rest}`, to).text
}

export const isPossible = (text: string) => parsePhoneNumberFromString(text)?.isPossible() ?? false
