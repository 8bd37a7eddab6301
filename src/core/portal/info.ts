import { elapsedSince } from '@/core/elapsed'
import { Failure } from '@/core/failure'
import { useAuthStore } from '@/core/session/auth'
import { language } from '@/core/texts'
import { portalAddress } from './address'
import { portalHttpClient } from './http'
import type { ColorTable } from './palette'

/** Public information about a portal, known before the sign-in. */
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
  /** Added from another request. */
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
  /** There is no sign-in by password. */
  required?: boolean
}

/** 0 or a missing number switches a rule off. */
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

/** Cached for 5 minutes; calls at the same time share one request. */
export function fetchPortalInfo({
  host,
  clearCache = false,
}: InfoRequest = {}): Promise<PortalInfo> {
  const url = host ? portalAddress(host) + infoPath : infoPath
  // Some texts depend on the language of the request.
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
    needsCurrentPassword(),
  ])
  if (typeof data !== 'object' || data === null) throw new Failure('This address is no portal')
  const info = { ...data, isPasswordVerificationRequired }
  cache = { url, time: Date.now(), info }
  return info
}

/** Whether changing the password needs the current one. */
async function needsCurrentPassword(): Promise<boolean> {
  if (!useAuthStore().isSignedIn) return false
  const response = await portalHttpClient
    .get<{ passwordVerificationRequired?: boolean }>('/api/v1/user/password_verification')
    .catch(() => null)
  return response?.data.passwordVerificationRequired ?? false
}

export function forgetPortalInfo(): void {
  cache = undefined
  running.clear()
}
