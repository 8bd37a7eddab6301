import { useNetworkStore } from '@/core/offline/network'
import { isHttpError, type RequestError } from '@/core/portal/http'
import { t } from '@/core/texts'

/** The text for a refusal or a failed request: the portal's message, or the app's own. */
export function reasonOf(failed?: unknown): string {
  const answer = failed instanceof Error ? (failed as RequestError).response?.data : failed
  const { message } = Object(answer) as { message?: string }
  if (message) return message
  const isOffline = useNetworkStore().isOffline
  return t(isOffline ? 'services.sendQuery.error_message_get' : 'auth.oauth.undefinedError')
}

/** Whether the portal has refused the data. After other errors the user can send the same again. */
export const isRefusal = (error: unknown) =>
  isHttpError(error) && (error.response?.status ?? 500) < 500
