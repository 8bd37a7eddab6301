import { normalizeAnswer } from '@/core/portal/answer'
import { RequestError, transport, type PortalRequest } from '@/core/portal/http'

interface Answer {
  status?: number
  data?: unknown
}

/** A request with untyped data: each test knows what it sends. */
// oxlint-disable-next-line no-explicit-any
type SentRequest = PortalRequest & { data?: any; params?: any }

/**
 * Answers requests in unit tests, by method and path. A missing answer is a network error. Returns the requests
 * that were sent.
 */
export function answerWith(
  answers: Record<string, Answer | undefined | ((request: SentRequest) => Promise<Answer>)>,
): SentRequest[] {
  const requests: SentRequest[] = []
  transport.send = async (request) => {
    const path = new URL(request.url, 'https://none').pathname
    const found = answers[`${request.method} ${path}`]
    // The app asks by itself whether a lost portal is back, also when the next test has begun.
    if (found || path !== '/api/v1/quorvane/info') requests.push(request)
    const answer = typeof found === 'function' ? await found(request) : found
    if (!answer) throw new RequestError('Network Error', request)
    const { status = 200, data = {} } = answer
    const response = { status, data: normalizeAnswer(data), config: request }
    if (status < 400) return response
    throw new RequestError(`Status ${status}`, request, response)
  }
  return requests
}
