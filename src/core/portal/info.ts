import { elapsedSince } from '@/core/elapsed'
import { Failure } from '@/core/failure'
import { useAuthStore } from '@/core/session/auth'
import { language } from '@/core/texts'
import { portalAddress } from './address'
import { portalHttpClient } from './http'
import type { ColorTable } from './palette'

/** What a portal tells about itself before anyone signs in. */
export interface PortalInfo {
  result?: boolean
  OAuthProvider?: OauthProvider
  activeOAuthProvider?: string
  customization?: PortalCustomization
  passwordSettings?: PasswordSettings
  pdfDownloadAvailable?: unknown
  baseUrl?: string
  telegram?: unknown
  platformTimeZone?: string
  platformTimeZoneHours?: number
  serverTimeZone?: string
  serverTimeZoneHours?: number
  locales?: PortalLocales
  /** Not the portal's own field: added from its password settings call. */
  isPasswordVerificationRequired?: boolean
}

export interface PortalCustomization {
  passwordChange?: boolean
  logo?: string
  authLogo?: string
  wallpaper?: string
  supportEmail?: string
  authText?: string
  ymCounter?: number | string
  colors?: ColorTable
  loginField?: string
  loginFieldText?: string
}

export interface OauthProvider {
  key: string
  name?: string
  /** Signing in is possible only through the provider. */
  required?: boolean
}

/** Each a number; 0 or nothing switches the rule off. */
export interface PasswordSettings {
  minLength?: number
  requireDigits?: number
  requireUppercase?: number
  requireLowercase?: number
  requireSpecialChars?: number
}

interface PortalLocales {
  langs: string[]
  locale: string
}

interface InfoRequest {
  host?: string
  clearCache?: boolean
}

const lifetime = 300_000
export const infoPath = '/api/v1/quorvane/info'

let cache: { url: string; time: number; info: PortalInfo } | undefined
const running = new Map<string, Promise<PortalInfo>>()

/** The portal's information, asked for once by however many ask at the same time, kept 5 minutes. */
export function fetchPortalInfo({
  host,
  clearCache = false,
}: InfoRequest = {}): Promise<PortalInfo> {
  const url = host ? portalAddress(host) + infoPath : infoPath
  // The portal greets in the language of the request.
  const key = `${language.value} ${url}`
  const current = running.get(key)
  if (current) return current
  const request = requestPortalInfo(url, clearCache).finally(() => running.delete(key))
  running.set(key, request)
  return request
}

async function requestPortalInfo(url: string, clearCache: boolean): Promise<PortalInfo> {
  if (!clearCache && cache?.url === url && elapsedSince(cache.time) < lifetime) return cache.info
  cache = undefined

  const [{ data }, isPasswordVerificationRequired] = await Promise.all([
    portalHttpClient.get<PortalInfo>(url),
    asksForCurrentPassword(),
  ])
  // A page instead of a record: some other server answers at this address.
  if (typeof data !== 'object' || data === null) throw new Failure('This address is no portal')
  const info = { ...data, isPasswordVerificationRequired }
  cache = { url, time: Date.now(), info }
  return info
}

/** Whether a new password needs the present one; only a signed-in person can ask. */
async function asksForCurrentPassword(): Promise<boolean> {
  if (!useAuthStore().isSignedIn) return false
  const response = await portalHttpClient
    .get<{ passwordVerificationRequired?: boolean }>('/api/v1/user/password_verification')
    .catch(() => null)
  return response?.data.passwordVerificationRequired ?? false
}

/** What is still on its way belongs to the session that is over. */
export function forgetPortalInfo(): void {
  cache = undefined
  running.clear()
}
