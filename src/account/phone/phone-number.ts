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
  /** Where the caret stands in the text. */
  caret: number
}

export const isCountry = (code: unknown): code is CountryCode =>
  getCountries().includes(code as CountryCode)

export const diallingCode = (country: CountryCode) => `+${getCountryCallingCode(country)}`

/** Groups the digits as they are typed, and turns 8 900 … into +7 900 … once the number is whole. */
export function typeNumber(typed: string, country: CountryCode, caret = typed.length): TypedNumber {
  const plus = typed.lastIndexOf('+')
  if (typed.indexOf('+') < plus) {
    const [rest, at] = withoutSecondPlus(typed, country, caret)
    return typeNumber(rest, country, at)
  }
  // Typed in front of the given code.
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

/** Who brings a "+" into a field that has one writes the whole number, its code included. */
function withoutSecondPlus(typed: string, country: CountryCode, caret: number): [string, number] {
  const start = typed.lastIndexOf('+', Math.max(caret - 1, 0))
  const brought = start < 0 ? '' : typed.slice(start, caret)
  const isAnew = `+${typed.replaceAll(/\D/g, '')}` === diallingCode(country)
  if (/\d/.test(brought) || isAnew) return [brought || '+', brought.length || 1]
  // A slip of the finger amid a number.
  const rest = `+${typed.replaceAll('+', '')}`
  return [rest, rest.length - typed.slice(caret).replaceAll('+', '').length]
}

/** Several countries share a code: the present one stays while the number doesn't tell another. */
function countryOf(writer: AsYouType, country: CountryCode): CountryCode {
  const code = writer.getCallingCode()
  if (!code || code === getCountryCallingCode(country)) return writer.getCountry() ?? country
  const sharing = getCountries().filter((other) => getCountryCallingCode(other) === code)
  const main = { 1: 'US', 7: 'RU', 44: 'GB' }[code] as CountryCode | undefined
  return writer.getCountry() ?? main ?? sharing[0] ?? country
}

/** Behind the same digit, counted from the end: what comes before it may have been written anew. */
function caretIn(text: string, typed: string, caret: number): number {
  let behind = typed.slice(caret).replaceAll(/\D/g, '').length
  let place = text.length
  while (place > 0 && behind > 0) if (/\d/.test(text[--place]!)) behind -= 1
  while (/[ -]/.test(text[place - 1] ?? '')) place -= 1
  return place
}

/** The same number in another country. */
export function moveNumber(text: string, to: CountryCode): string {
  const number = parsePhoneNumberFromString(text)
  const rest = number?.nationalNumber ?? text.replace(/^\+\d*/, '')
  return typeNumber(`${diallingCode(to)}${rest}`, to).text
}

export const isPossible = (text: string) => parsePhoneNumberFromString(text)?.isPossible() ?? false
