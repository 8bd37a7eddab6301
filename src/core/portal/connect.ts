import { SilentFailure } from '@/core/failure'
import { afterFirstRender, areRequestsHeld } from '@/core/first-render'
import { useNetworkStore } from '@/core/offline/network'
import { currentSession } from '@/core/session/end-session'
import { useAuthStore } from '@/core/session/auth'
import { setPortalZone, language } from '@/core/texts'
import { portalAddress } from './address'
import { infoPath, type PortalInfo } from './info'
import {
  CanceledError,
  isHttpError,
  isUnanswered,
  portalHttpClient,
  RequestError,
  transport,
  type PortalRequest,
  type PortalResponse,
} from './http'
import { trackRequest } from './in-flight'
import { usePlatformStore } from './platform'
import { refuseToken } from './refused-token'

/** Joins the portal client to the chosen portal, the session and the language. */
export function connectPortalClient(): void {
  setPortalZone(() => usePlatformStore().timezone.server)
  transport.pass = async (request, next) => {
    if (areRequestsHeld()) await afterFirstRender()
    addressRequest(request)
    const session = currentSession()
    const end = trackRequest()
    // What an earlier person asked for must not reach the screens of the next one.
    const assertSameSession = () => {
      if (session !== currentSession()) throw new CanceledError('The session is over')
    }
    const network = useNetworkStore()
    const { returns } = network
    // A read that was cut off as the phone changed networks goes out again over the new one.
    const readAgain = (error: unknown) => {
      const isRead = request.method === 'GET' && !request.isWrite && !request.ifUnanswered
      if (!isRead || !isUnanswered(error) || network.returns === returns) throw error
      assertSameSession()
      return next(request)
    }
    try {
      const response = await next(request).catch(readAgain).finally(end)
      assertSameSession()
      assertPortal(response)
      assertTaken(response)
      return response
    } catch (error) {
      assertSameSession()
      if (isHttpError(error) && error.response?.status === 401) {
        refuseToken(request.headers.Authorization)
      }
      if (isUnanswered(error)) askForAddress().catch(() => {})
      throw error
    }
  }
}

let asked = { at: -Infinity, returns: 0 }

/**
 * A portal that doesn't answer may have moved: the host by which it was chosen tells its present address. It
 * is asked once a minute at most, and again when the network is back, which may have cut off the last call.
 */
async function askForAddress(): Promise<void> {
  const platform = usePlatformStore()
  const { name, isPasswordVerificationRequired } = platform
  const { isOffline, returns } = useNetworkStore()
  const isAsked = returns === asked.returns && performance.now() - asked.at < 60_000
  if (!name || isOffline || isAsked) return
  asked = { at: performance.now(), returns }
  const { data } = await portalHttpClient.get<PortalInfo>(portalAddress(name) + infoPath)
  if (name === platform.name) platform.applyInfo({ ...data, isPasswordVerificationRequired })
}

function addressRequest(request: PortalRequest): void {
  const { baseUrl } = usePlatformStore()
  // "//host/path" leads to another host, too.
  const isAbsolute = /^([a-z][a-z\d+.-]*:)?\/\//i.test(request.url)
  if (!baseUrl && !isAbsolute) throw new SilentFailure('No portal is chosen')

  const path = request.url.replace(/\/$/, '')
  request.url = isAbsolute ? path : `${baseUrl.replace(/\/$/, '')}/${path.replace(/^\//, '')}`
  request.headers.Locale = language.value
  const { token } = useAuthStore()
  const isPortal = !isAbsolute || new URL(path, baseUrl || undefined).origin === originOf(baseUrl)
  if (token && isPortal) request.headers.Authorization = token
}

function originOf(address: string): string | undefined {
  return address ? new URL(address).origin : undefined
}

/** Some refusals of the portal come as an answer like any other: nobody may take them for done. */
function assertTaken(response: PortalResponse): void {
  const { data, status, config } = response
  if (config.method === 'GET' || config.result === 'unchecked') return
  const { result } = Object(data) as { result?: unknown }
  // What was deleted before (a 404 that the call accepts) has nothing left to confirm.
  const isRequired = config.result === 'required' && status !== config.accepts
  const isTaken = isRequired ? Boolean(result) : result !== false
  if (!isTaken) throw new RequestError('The portal has not taken it', config, response)
}

/**
 * Refuses what is no whole answer of the portal, or it would pass for an empty record: the page on which a
 * public network asks people to sign in, a JSON text that broke off on its way, an answer without any text.
 */
function assertPortal({ data, status, config }: PortalResponse): void {
  const isBlank = data === '' && status !== 204 && config.method === 'GET' && !config.isWrite
  if (isBlank || (typeof data === 'string' && /^\s*(<(!doctype|html)\b|[{[])/i.test(data))) {
    throw new RequestError('No whole answer of the portal', config)
  }
}
