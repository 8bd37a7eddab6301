import { Failure, SilentFailure } from '@/core/failure'
import { normalizeAnswer } from './answer'

interface RequestOptions<Answer = unknown> {
  /** The query: lists are written as a[]=1, records as a[b]=1, what is absent not at all. */
  params?: object
  headers?: Record<string, string>
  /** Takes the call back. */
  signal?: AbortSignal
  /** In milliseconds; 0 waits for as long as it takes. */
  timeout?: number
  onUploadProgress?: (progress: { loaded: number; total: number }) => void
  /** An error status that the caller accepts as an answer. */
  accepts?: number
  /**
   * A write that is answered with `result: false` has failed. 'unchecked': the caller reads `result` itself.
   * 'required': without `result: true` the write has failed, too.
   */
  result?: 'unchecked' | 'required'
  /** A GET that writes: it is never repeated by itself, and its answer may hold nothing. */
  isWrite?: boolean
  /**
   * Without an answer nobody knows whether the portal has taken a write. Where twice is the same as once, it
   * goes out 'again'; else it is looked for (`checkSaved`, `checkSavedInList`), or its writer decides (`askUser`).
   */
  ifUnanswered?: 'again' | IfUnanswered<Answer>
}

/** Sends a write and finds out what has become of it. */
export type IfUnanswered<Answer> = (
  send: () => Promise<PortalResponse>,
  request: PortalRequest,
) => Promise<Answer>

export interface PortalRequest extends RequestOptions {
  method: 'GET' | 'POST' | 'PATCH' | 'DELETE'
  url: string
  headers: Record<string, string>
  /** As it is sent: a form, or a record written as JSON. */
  data?: FormData | URLSearchParams | string
}

export interface PortalResponse<T = unknown> {
  data: T
  status: number
  config: PortalRequest
}

/** A call that got no answer, or with `response` one that refuses. */
export class RequestError extends Failure {
  constructor(
    message: string,
    readonly config?: PortalRequest,
    readonly response?: PortalResponse,
  ) {
    super(message)
  }
}

/** Nobody waits for this call any more. */
export class CanceledError extends SilentFailure {}

export const isHttpError = (error: unknown): error is RequestError => error instanceof RequestError
/** The portal doesn't know, or no longer knows, what the request was about. */
export const isNotFound = (error: unknown) => isHttpError(error) && error.response?.status === 404
/** For what a list doesn't hold any more: the same as its own call would say. */
export const goneError = () =>
  new RequestError('Gone', undefined, {
    status: 404,
    data: {},
    config: { method: 'GET', url: '', headers: {} },
  })
export const isCancel = (error: unknown): boolean => error instanceof CanceledError
/** Nobody knows whether it has reached the portal. */
export const isUnanswered = (error: unknown) => isHttpError(error) && !error.response

type Send = (request: PortalRequest) => Promise<PortalResponse>

/** Sends a request as it stands. */
const send: Send = (request) =>
  new Promise((resolve, reject) => {
    const {
      method,
      url,
      params,
      headers,
      data,
      signal,
      timeout = 60_000,
      onUploadProgress,
    } = request
    const call = new XMLHttpRequest()
    const query = new URLSearchParams([...queryOf(params)]).toString()
    call.open(method, query ? url + (url.includes('?') ? '&' : '?') + query : url)
    call.timeout = timeout
    for (const [name, value] of Object.entries(headers)) call.setRequestHeader(name, value)
    // Whoever listens makes the browser ask the portal for leave first.
    if (onUploadProgress) call.upload.addEventListener('progress', onUploadProgress)

    const cancel = () => call.abort()
    call.addEventListener('load', () => {
      const response = {
        data: readBody(call.responseText),
        status: call.status,
        config: request,
      }
      if (call.status < 300 || call.status === request.accepts) resolve(response)
      else reject(new RequestError(`Refused with ${call.status}`, request, response))
    })
    const fail = (message: string) => () => reject(new RequestError(message, request))
    call.addEventListener('error', () => {
      if (request.ifUnanswered === 'again') resolve(send({ ...request, ifUnanswered: undefined }))
      else fail('Network Error')()
    })
    call.addEventListener('timeout', fail('No answer in time'))
    call.addEventListener('abort', () => reject(new CanceledError('Canceled')))
    call.addEventListener('loadend', () => signal?.removeEventListener('abort', cancel))

    if (signal?.aborted) return reject(new CanceledError('Canceled'))
    signal?.addEventListener('abort', cancel)
    call.send(data)
  })

function* queryOf(value: unknown, name = ''): Iterable<[string, string]> {
  if (value === undefined || value === null) return
  if (value instanceof Date) yield [name, value.toISOString()]
  else if (typeof value !== 'object') yield [name, String(value)]
  else {
    const isList = Array.isArray(value)
    for (const [key, member] of Object.entries(value)) {
      yield* queryOf(member, name ? `${name}[${isList ? '' : key}]` : key)
    }
  }
}

/** Not every answer is a record: a page of some other server comes as its text. */
function readBody(text: string): unknown {
  try {
    return normalizeAnswer(JSON.parse(text))
  } catch {
    return text
  }
}

/**
 * What stands between the callers and the network: `pass` is put in at start-up
 * (`connectPortalClient`), unit tests put a portal of their own in place of `send`.
 */
export const transport = {
  send,
  pass: (request: PortalRequest, next: Send) => next(request),
}

async function call<T>(
  method: PortalRequest['method'],
  url: string,
  { headers, ...options }: RequestOptions<T> = {},
  body?: object | string,
): Promise<PortalResponse<T>> {
  const request: PortalRequest = { ...options, method, url, headers: { ...headers } }
  // What isn't there any more is deleted: the answer to an earlier try may have got lost.
  if (method === 'DELETE' || url.includes('/delete')) {
    request.accepts ??= 404
    request.ifUnanswered ??= 'again'
  }
  if (body instanceof FormData || body instanceof URLSearchParams) request.data = body
  else if (body !== undefined) {
    const isText = typeof body === 'string'
    request.data = isText ? body : JSON.stringify(body)
    request.headers['Content-Type'] = isText
      ? 'application/x-www-form-urlencoded'
      : 'application/json'
  }
  const pass = () => transport.pass(request, transport.send)
  const { ifUnanswered } = options
  if (typeof ifUnanswered !== 'function') return (await pass()) as PortalResponse<T>
  return { data: await ifUnanswered(pass, request), status: 200, config: request }
}

/**
 * The one way to the portal. Relative addresses go to the chosen portal; token, language and the
 * treatment of failures are added by `connectPortalClient`.
 */
export const portalHttpClient = {
  get: <T>(url: string, options?: RequestOptions<T>) => call<T>('GET', url, options),
  delete: <T>(url: string, options?: RequestOptions<T>) => call<T>('DELETE', url, options),
  post: <T>(url: string, body?: object | string, options?: RequestOptions<T>) =>
    call<T>('POST', url, options, body),
  patch: <T>(url: string, body?: object | string, options?: RequestOptions<T>) =>
    call<T>('PATCH', url, options, body),
}

/** Body, failure and settings of a request; one of the first two is null. */
export type RequestResult<T = unknown> = [
  data: T | null,
  error: RequestError | null,
  request: PortalRequest | undefined,
]

/** Waits for a request and never throws, so that no call can fail into a screen. */
export async function toTuple<T>(request: Promise<PortalResponse<T>>): Promise<RequestResult<T>> {
  try {
    const response = await request
    return [response.data, null, response.config]
  } catch (error) {
    return [null, error as RequestError, (error as RequestError).config]
  }
}

/** A path whose ids may hold any character: portalPath`/api/v1/lesson/${id}`. */
export function portalPath(texts: TemplateStringsArray, ...ids: (string | number)[]): string {
  // Browsers read them as steps up, encoded or not: the call would be another one.
  if (ids.some((id) => /^\.\.?$/.test(String(id)))) throw new RequestError('No such id')
  return texts.reduce((path, text, i) => path + encodeURIComponent(ids[i - 1] ?? '') + text)
}
