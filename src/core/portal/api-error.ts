import { reactive } from 'vue'
import { titleText } from '@/core/html/text'
import { useNetworkStore } from '@/core/offline/network'
import { OfflineError } from '@/core/offline/offline-error'
import { t } from '@/core/texts'
import type { PortalResponse, RequestError } from './http'

interface ApiError {
  isActive: boolean
  error: unknown
  message: string
  isOffline: boolean
  response: PortalResponse | null
  status: number | null
  showErrorPage: boolean
}

const noError = (): ApiError => ({
  isActive: false,
  error: null,
  message: '',
  isOffline: false,
  response: null,
  status: null,
  showErrorPage: false,
})

/** The error of the open page, which error pages show. Every navigation clears it. */
export const apiError = reactive(noError())

export function setApiError(record: Partial<ApiError> | null): void {
  Object.assign(apiError, record ? { ...record, isActive: true } : noError())
}

/** Turns the page into an error page, for its first error. Called by `showLoadError`. */
export function reportApiError(error: unknown): void {
  if (typeof error !== 'object' || error === null || apiError.showErrorPage) return
  // The page's header shows that there is no network.
  if (error instanceof OfflineError) return
  const { response, message } = error as RequestError
  setApiError({
    error,
    message: (response?.data as { message?: string } | undefined)?.message ?? message ?? '',
    isOffline: useNetworkStore().isOffline,
    response: response ?? null,
    status: response?.status ?? null,
    showErrorPage: true,
  })
}

/** The portal's message for a refusal, without markup. Its messages for 5xx errors don't help the user. */
export function portalReason(response: PortalResponse | null | undefined): string {
  const reason = (response?.data as { message?: unknown } | undefined)?.message
  if (response && response.status < 500 && typeof reason === 'string' && reason)
    return titleText(reason)
  // A proxy before the portal refuses large files without a message.
  return response?.status === 413 ? t('editor.upload_too_large') : ''
}
