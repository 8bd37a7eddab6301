import { useNetworkStore } from '@/core/offline/network'
import { portalReason } from '@/core/portal/api-error'
import { isHttpError } from '@/core/portal/http'
import { supportText } from '@/core/portal/show-error'
import { t } from '@/core/texts'

/** The text for a refusal or a failed request: the portal's message, or the app's own. */
export function reasonOf(failed?: unknown): string {
  const response = isHttpError(failed) ? failed.response : undefined
  if (response?.status === 500) return supportText()
  const isError = failed instanceof Error
  const reason = isError ? portalReason(response) : (Object(failed) as { message?: string }).message
  if (reason) return reason
  const isOffline = useNetworkStore().isOffline
  return t(isOffline ? 'services.sendQuery.error_message_get' : 'auth.oauth.undefinedError')
}

/** Whether the portal has refused the data. After other errors the user can send the same again. */
export const isRefusal = (error: unknown) =>
  isHttpError(error) && (error.response?.status ?? 500) < 500
