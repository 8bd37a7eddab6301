import { build } from '@/core/build'
import { isCountry, type CountryCode } from './phone-number'

const fallback: CountryCode = 'RU'
let guess: Promise<CountryCode> | undefined

/** The country by the phone's IP address; Russia without an answer. */
export function guessCountry(): Promise<CountryCode> {
  return (guess ??= ask().catch(() => fallback))
}

async function ask(): Promise<CountryCode> {
  if (!build.countryService) return fallback
  // oxlint-disable-next-line no-restricted-globals -- a service that is no portal
  const answer = await fetch(build.countryService, { signal: AbortSignal.timeout(4000) })
  const { country_code: code } = (await answer.json()) as { country_code?: unknown }
  return isCountry(code) ? code : fallback
}
