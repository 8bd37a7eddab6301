import { useNetworkStore } from '@/core/offline/network'
import { isHttpError, type RequestError } from '@/core/portal/http'
import { t } from '@/core/texts'

/**
 * Why something didn't work, by the portal's answer or the failure of the call: in the portal's words, or
 * in our own where it had none or was silent.
 */
export function reasonOf(failed?: unknown): string {
  const answer = failed instanceof Error ? (failed as RequestError).response?.data : failed
  const { message } = Object(answer) as { message?: string }
  if (message) return message
  const isOffline = useNetworkStore().isOffline
  return t(isOffline ? 'services.sendQuery.error_message_get' : 'auth.oauth.undefinedError')
}

/** The portal has read what was sent. Anything else may be sent again as it stands. */
export const isRefusal = (error: unknown) =>
  isHttpError(error) && (error.response?.status ?? 500) < 500
