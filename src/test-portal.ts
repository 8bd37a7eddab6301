import { AxiosError, type AxiosResponse, type InternalAxiosRequestConfig } from 'axios'
import { portalHttpClient } from '@/core/portal/http'

interface Answer {
  status?: number
  data?: unknown
}

/**
 * A portal of a few lines for unit tests: what it answers by method and path; nothing is a lost
 * network. Returns what it was asked.
 */
export function answerWith(
  answers: Record<
    string,
    Answer | undefined | ((asked: InternalAxiosRequestConfig) => Promise<Answer>)
  >,
): InternalAxiosRequestConfig[] {
  const asked: InternalAxiosRequestConfig[] = []
  portalHttpClient.defaults.adapter = async (config) => {
    asked.push(config)
    const path = new URL(config.url!, config.baseURL ?? 'https://none').pathname
    const found = answers[`${config.method?.toUpperCase()} ${path}`]
    const answer = typeof found === 'function' ? await found(config) : found
    if (!answer) throw new AxiosError('Network Error', AxiosError.ERR_NETWORK, config)
    const { status = 200, data = {} } = answer
    const response = { status, data, config, headers: {}, statusText: '' } as AxiosResponse
    if (status < 400) return response
    throw new AxiosError(`Status ${status}`, undefined, config, undefined, response)
  }
  return asked
}
