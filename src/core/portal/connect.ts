import { SilentFailure } from '@/core/failure'
import { afterFirstRender, areRequestsHeld } from '@/core/first-render'
import { isJustOnline, useNetworkStore } from '@/core/offline/network'
import { isPortalDown } from '@/core/offline/offline-error'
import { currentSession } from '@/core/session/end-session'
import { useAuthStore } from '@/core/session/auth'
import { setPortalZone, language, t } from '@/core/texts'
import { setDeletedName } from './answer'
import { awaitPortal } from './await-portal'
import {
  CanceledError,
  isCancel,
  isHttpError,
  isUnanswered,
  RequestError,
  transport,
  type PortalRequest,
  type PortalResponse,
} from './http'
import { trackRequest } from './in-flight'
import { markOutdatedReads, readCurrent } from './outdated-reads'
import { usePlatformStore } from './platform'
import { refuseToken } from './refused-token'

/** Connects the portal client with the chosen portal, the session and the language. */
export function connectPortalClient(): void {
  setPortalZone(() => usePlatformStore().timezone.server)
  setDeletedName(() => t('base.deleted_username'))
  transport.pass = async (request, next) => {
    if (areRequestsHeld()) await afterFirstRender()
    addressRequest(request)
    const session = currentSession()
    const end = trackRequest()
    // An answer for the last user must not reach the next one.
    const assertSameSession = () => {
      if (session !== currentSession()) throw new CanceledError('The session is over')
    }
    const network = useNetworkStore()
    const { reconnects } = network
    const wasJustOnline = isJustOnline()
    const startedAt = performance.now()
    const isRead = isReading(request)
    // Repeats a read that failed because the phone changed networks, or before the new one works.
    const repeatRead = async (error: unknown) => {
      const isOlder = network.reconnects !== reconnects
      // After a longer wait the user sees the error, whose button tries again.
      const isEarly = wasJustOnline && performance.now() - startedAt < 30_000
      if (!isRead || !isUnanswered(error) || !(isOlder || isEarly)) throw error
      if (!isOlder) await new Promise((go) => setTimeout(go, 2000))
      assertSameSession()
      return next(request)
    }
    const send = async (): Promise<PortalResponse> => {
      assertSameSession()
      const response = await next(request).catch(repeatRead)
      // The user has changed the language meanwhile: the answer would replace texts in the new one.
      if (!isRead || request.headers.Locale === language.value) return response
      request.headers.Locale = language.value
      return send()
    }
    // Not lists, which have parameters: they keep optimistic changes, and the user waits for their next page.
    const isRecord = isRead && !request.params
    try {
      const response = await (isRecord ? readCurrent(request, send) : send()).finally(end)
      assertSameSession()
      assertComplete(response)
      assertAccepted(response)
      if (!isRead) markOutdatedReads(request)
      return response
    } catch (error) {
      assertSameSession()
      if (isHttpError(error) && error.response?.status === 401) {
        refuseToken(request.headers.Authorization)
      } else if (isPortalDown(error) && !isCancel(error)) awaitPortal()
      if (isUnanswered(error) && !isRead) markOutdatedReads(request)
      throw error
    }
  }
}

function addressRequest(request: PortalRequest): void {
  const { baseUrl } = usePlatformStore()
  // "//host/path" is another host, too.
  const isAbsolute = /^([a-z][a-z\d+.-]*:)?\/\//i.test(request.url)
  if (!baseUrl && !isAbsolute) throw new SilentFailure('No portal is chosen')

  const path = request.url.replace(/\/$/, '')
  request.url = isAbsolute ? path : `${baseUrl.replace(/\/$/, '')}/${path.replace(/^\//, '')}`
  request.headers.Locale = language.value
  const { token, userId } = useAuthStore()
  const isPortal = !isAbsolute || new URL(path, baseUrl || undefined).origin === originOf(baseUrl)
  // The portal has refused the token: the user has to sign in again first.
  if (isPortal && !token && userId !== '') throw new CanceledError('The session is over')
  if (token && isPortal) request.headers.Authorization = token
}

function originOf(address: string): string | undefined {
  return address ? new URL(address).origin : undefined
}

/** Some GETs write. */
const isReading = ({ method, isWrite, ifUnanswered }: PortalRequest) =>
  method === 'GET' && !isWrite && !ifUnanswered

/** The portal refuses some requests with status 200 and `result: false`. Without a reason a read may mean it as data. */
function assertAccepted(response: PortalResponse): void {
  const { data, status, config } = response
  if (config.result === 'unchecked' || status === config.accepts) return
  const { result, message } = Object(data) as { result?: unknown; message?: unknown }
  if (isReading(config) && !message) return
  const isAccepted = config.result === 'required' ? Boolean(result) : result !== false
  if (!isAccepted) throw new RequestError('The portal has refused the request', config, response)
}

/**
 * Refuses answers that would pass for an empty record: the sign-in page of a public network, incomplete JSON,
 * an empty text.
 */
function assertComplete({ data, status, config }: PortalResponse): void {
  const isBlank = data === '' && status !== 204 && config.method === 'GET' && !config.isWrite
  if (isBlank || (typeof data === 'string' && /^\s*(<(!doctype|html)\b|[{[])/i.test(data))) {
    throw new RequestError('Incomplete answer of the portal', config)
  }
}
