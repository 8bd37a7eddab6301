import { useAuthStore } from '@/core/session/auth'
import { language } from '@/core/texts'
import { portalAddress } from './address'
import { portalHttpClient, toTuple, type RequestResult } from './http'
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

export interface PortalLocales {
  langs: string[]
  locale: string
}

interface InfoRequest {
  host?: string
  clearCache?: boolean
}

const lifetime = 300_000
const path = '/api/v1/quorvane/info'

let cache: { url: string; time: number; response: RequestResult<PortalInfo> } | undefined
const running = new Map<string, Promise<RequestResult<PortalInfo>>>()

/** The portal's information, asked for once by however many ask at the same time, kept 5 minutes. */
export function fetchPortalInfo({ host, clearCache = false }: InfoRequest = {}) {
  const url = host ? portalAddress(host) + path : path
  // The portal greets in the language of the request.
  const key = `${language.value} ${url}`
  const current = running.get(key)
  if (current) return current
  const request = requestPortalInfo(url, clearCache).finally(() => running.delete(key))
  running.set(key, request)
  return request
}

async function requestPortalInfo(
  url: string,
  clearCache: boolean,
): Promise<RequestResult<PortalInfo>> {
  if (!clearCache && cache?.url === url && Date.now() - lifetime < cache.time) return cache.response
  cache = undefined

  const isPasswordVerificationRequired = await asksForCurrentPassword()
  const [data, error, request] = await toTuple(
    // Whoever asks tells that an address is no portal; what is read in passing fails in silence.
    portalHttpClient.get<PortalInfo>(url, { skipErrorInterceptor: true }),
  )
  if (typeof data !== 'object' || data === null) {
    // A page instead of a record: some other server answers at this address.
    return [null, error ?? new Error('This address is no portal'), request]
  }
  data.isPasswordVerificationRequired = isPasswordVerificationRequired
  const response: RequestResult<PortalInfo> = [data, null, request]
  cache = { url, time: Date.now(), response }
  return response
}

/** Whether a new password needs the present one; only a signed-in person can ask. */
async function asksForCurrentPassword(): Promise<boolean> {
  if (!useAuthStore().isSignedIn) return false
  const [answer] = await toTuple(
    portalHttpClient.get<{ passwordVerificationRequired?: boolean }>(
      '/api/v1/user/password_verification',
      // Asked in passing: a portal that fails here is told by the call that follows.
      { skipErrorInterceptor: true },
    ),
  )
  return answer?.passwordVerificationRequired ?? false
}

/** What is still on its way belongs to the session that is over. */
export function forgetPortalInfo(): void {
  cache = undefined
  running.clear()
}
