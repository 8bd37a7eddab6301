import {
  AxiosError,
  CanceledError,
  type AxiosResponse,
  type InternalAxiosRequestConfig,
} from 'axios'
import { currentSession } from '@/core/session/end-session'
import { useAuthStore } from '@/core/session/auth'
import { language } from '@/core/texts'
import { portalHttpClient } from './http'
import { trackRequest } from './in-flight'
import { usePlatformStore } from './platform'
import { answerServerError } from './server-errors'

/** Joins the portal client to the chosen portal, the session and the language. */
export function connectPortalClient(): void {
  portalHttpClient.interceptors.request.use(addressRequest)
  portalHttpClient.interceptors.response.use(
    (response) => {
      response.config.ended?.()
      assertSameSession(response.config)
      assertPortal(response)
      return response
    },
    (error: AxiosError) => {
      error.config?.ended?.()
      if (error.config) assertSameSession(error.config)
      answerServerError(error)
      throw error
    },
  )
}

function addressRequest(config: InternalAxiosRequestConfig): InternalAxiosRequestConfig {
  const { baseUrl } = usePlatformStore()
  // "//host/path" leads to another host, too.
  const isAbsolute = /^([a-z][a-z\d+.-]*:)?\/\//i.test(config.url ?? '')
  if (!baseUrl && !isAbsolute) throw new CanceledError('Broken url', undefined, config)

  config.baseURL = baseUrl || undefined
  config.url = config.url?.replace(/\/$/, '')
  config.session = currentSession()
  config.ended = trackRequest()
  config.headers.set('Locale', language.value)
  const { token } = useAuthStore()
  const isPortal = !isAbsolute || new URL(config.url!, config.baseURL).origin === originOf(baseUrl)
  if (token && isPortal) config.headers.set('Authorization', token)
  return config
}

function originOf(address: string): string | undefined {
  return address ? new URL(address).origin : undefined
}

/** What an earlier person asked for must not reach the screens of the next one. */
function assertSameSession(config: InternalAxiosRequestConfig): void {
  if (config.session !== currentSession()) {
    throw new CanceledError('The session is over', undefined, config)
  }
}

/** A public network answers with its own page until somebody has signed in to it. */
function assertPortal({ data, config }: AxiosResponse): void {
  if (typeof data === 'string' && /^\s*<(!doctype|html)\b/i.test(data)) {
    throw new AxiosError('A page in place of an answer', AxiosError.ERR_NETWORK, config)
  }
}
