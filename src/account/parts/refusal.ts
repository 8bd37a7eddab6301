import { useNetworkStore } from '@/core/offline/network'
import { isHttpError } from '@/core/portal/http'
import { t } from '@/core/texts'

type Answer = { message?: string } | null | undefined

/** Why something didn't work: in the portal's words, or in our own where it had none or was silent. */
export function reasonOf(answer: Answer, error?: unknown): string {
  const refusal = isHttpError(error) ? (error.response?.data as Answer) : undefined
  const { message } = answer ?? refusal ?? {}
  if (message) return message
  const isOffline = useNetworkStore().isOffline
  return t(isOffline ? 'services.sendQuery.error_message_get' : 'auth.oauth.undefinedError')
}

/** The portal has read what was sent. Anything else may be sent again as it stands. */
export const isRefusal = (error: unknown) =>
  isHttpError(error) && (error.response?.status ?? 500) < 500
