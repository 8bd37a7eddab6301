import type { RequestError } from '@/core/portal/http'
import { t } from '@/core/texts'

type Answer = { message?: string } | null | undefined

/** Why something didn't work: in the portal's words, or in our own where it had none or was silent. */
export function reasonOf(answer: Answer, error: RequestError | null): string {
  const { message } = answer ?? (error?.response?.data as Answer) ?? {}
  return message || t('auth.oauth.undefinedError')
}

/** The same for calls of which the portal client tells some failures itself. */
export function untoldReason(error: RequestError | null): string[] {
  const isTold = [400, 500].includes(error?.response?.status ?? 0)
  return isTold ? [] : [reasonOf(null, error)]
}
