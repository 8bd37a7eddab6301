import { Failure, SilentFailure } from '@/core/failure'
import { normalizeAnswer } from './answer'

interface RequestOptions<Answer = unknown> {
  /** The query: lists become a[]=1, records a[b]=1. Missing values are left out. */
  params?: object
  headers?: Record<string, string>
  signal?: AbortSignal
  /** In milliseconds; 0 is none. */
  timeout?: number
  onUploadProgress?: (progress: { loaded: number; total: number }) => void
  /** An error status that the caller accepts as an answer. */
  accepts?: number
  /**
   * A write that is answered with `result: false` has failed, and so has a read if the answer has a `message`.
   * 'unchecked': the caller reads `result` itself. 'required': without `result: true` the write has failed, too.
   */
  result?: 'unchecked' | 'required'
  /** A GET that writes: it is never repeated automatically, and its answer may be empty. */
  isWrite?: boolean
  /**
   * Handles a write without an answer, which the portal may have saved or not. 'again' repeats it, for idempotent
   * writes; `checkSaved` and `checkSavedInList` ask the portal first, `askUser` asks the user.
   */
  ifUnanswered?: 'again' | IfUnanswered<Answer>
}

/** Sends a write and handles a missing answer. */
export type IfUnanswered<Answer> = (
  send: () => Promise<PortalResponse>,
  request: PortalRequest,
) => Promise<Answer>

export interface PortalRequest extends RequestOptions {
  method: 'GET' | 'POST' | 'PATCH' | 'DELETE'
  url: string
  headers: Record<string, string>
  /** A form, or JSON as text. */
  data?: FormData | URLSearchParams | string
}

export interface PortalResponse<T = unknown> {
  data: T
  status: number
  config: PortalRequest
}

/** A request without an answer, or with an error status in `response`. */
export class RequestError extends Failure {
  constructor(
    message: string,
    readonly config?: PortalRequest,
    readonly response?: PortalResponse,
  ) {
    super(message)
  }
}

/** The caller no longer needs the answer. */
export class CanceledError extends SilentFailure {}

export const isHttpError = (error: unknown): error is RequestError => error instanceof RequestError
export const isNotFound = (error: unknown) => isHttpError(error) && error.response?.status === 404
/** For a record that is missing in a list: the error that its own request would give. */
export const goneError = () =>
  new RequestError('Gone', undefined, {
    status: 404,
    data: {},
    config: { method: 'GET', url: '', headers: {} },
  })
export const isCancel = (error: unknown): boolean => error instanceof CanceledError
/** There was no answer, or the gateway has stopped waiting for it: the portal may have saved a write or not. */
export const isUnanswered = (error: unknown) =>
  isHttpError(error) && (!error.response || error.response.status === 504)

type Send = (request: PortalRequest) => Promise<PortalResponse>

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
    // With this listener the browser sends a preflight request: add it only if it is needed.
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

/** An answer that is no JSON stays text. */
function readBody(text: string): unknown {
  try {
    return normalizeAnswer(JSON.parse(text))
  } catch {
    return text
  }
}

/** `connectPortalClient` sets `pass` at the start; unit tests replace `send`. */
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
  // A 404 means that it is deleted already: the answer to an earlier try may have been lost.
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

/** Sends all requests to the portal. `connectPortalClient` adds its address, the token and the language. */
export const portalHttpClient = {
  get: <T>(url: string, options?: RequestOptions<T>) => call<T>('GET', url, options),
  delete: <T>(url: string, options?: RequestOptions<T>) => call<T>('DELETE', url, options),
  post: <T>(url: string, body?: object | string, options?: RequestOptions<T>) =>
    call<T>('POST', url, options, body),
  patch: <T>(url: string, body?: object | string, options?: RequestOptions<T>) =>
    call<T>('PATCH', url, options, body),
}

/** One of the first two is null. */
export type RequestResult<T = unknown> = [
  data: T | null,
  error: RequestError | null,
  request: PortalRequest | undefined,
]

/** Waits for a request and never throws. */
export async function toTuple<T>(request: Promise<PortalResponse<T>>): Promise<RequestResult<T>> {
  try {
    const response = await request
    return [response.data, null, response.config]
  } catch (error) {
    return [null, error as RequestError, (error as RequestError).config]
  }
}

/** Encodes the ids in a path: portalPath`/api/v1/lesson/${id}`. */
export function portalPath(texts: TemplateStringsArray, ...ids: (string | number)[]): string {
  // Browsers resolve "..", encoded or not: it would be another request.
  if (ids.some((id) => /^\.\.?$/.test(String(id)))) throw new RequestError('No such id')
  return texts.reduce((path, text, i) => path + encodeURIComponent(ids[i - 1] ?? '') + text)
}
