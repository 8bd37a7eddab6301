import axios, {
  CanceledError,
  isAxiosError,
  isCancel,
  type AxiosRequestConfig,
  type AxiosResponse,
} from 'axios'

declare module 'axios' {
  export interface AxiosRequestConfig {
    /** The caller shows its failures itself: no alert for an answer 400 or 500. */
    skipErrorInterceptor?: boolean
    /** The session in which the request was sent; set by the client. */
    session?: number
    /** Says that the request is no longer on its way; set by the client. */
    ended?: () => void
  }
}

/**
 * The one way to the portal. Relative addresses go to the chosen portal; token, language and the
 * treatment of failures are added at start-up (`connectPortalClient`).
 */
export const portalHttpClient = axios.create({ timeout: 60_000 })

/** Body, failure and settings of a request; one of the first two is null. */
export type RequestResult<T = unknown> = [
  data: T | null,
  error: RequestError | null,
  request: AxiosRequestConfig | undefined,
]

export interface RequestError extends Error {
  response?: AxiosResponse
  config?: AxiosRequestConfig
}

/** Waits for a request and never throws, so that no call can fail into a screen. */
export async function toTuple<T>(request: Promise<AxiosResponse<T>>): Promise<RequestResult<T>> {
  try {
    const response = await request
    return [response.data, null, response.config]
  } catch (error) {
    return [null, error as RequestError, (error as RequestError).config]
  }
}

/** A path whose ids may hold any character: portalPath`/api/v1/lesson/${id}`. */
export function portalPath(texts: TemplateStringsArray, ...ids: (string | number)[]): string {
  return texts.reduce((path, text, i) => path + encodeURIComponent(ids[i - 1] ?? '') + text)
}

export { CanceledError, isCancel, isAxiosError as isHttpError }
