import { reactive } from 'vue'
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

const calm = (): ApiError => ({
  isActive: false,
  error: null,
  message: '',
  isOffline: false,
  response: null,
  status: null,
  showErrorPage: false,
})

/** What went wrong on the page that is open. Error pages follow it; every page entry clears it. */
export const apiError = reactive(calm())

export function setApiError(record: Partial<ApiError> | null): void {
  Object.assign(apiError, record ? { ...record, isActive: true } : calm())
}

/**
 * Turns the page into an error page. Its first error holds; to tell a failure use `showError`, which
 * decides whether it comes to that.
 */
export function reportApiError(error: unknown): void {
  if (typeof error !== 'object' || error === null || apiError.showErrorPage) return
  // The page's header tells that there is no network.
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

/** Why the portal refuses, in its own words. Of its own faults it has none that help. */
export function portalReason(response: PortalResponse | null | undefined): string {
  const reason = (response?.data as { message?: unknown } | undefined)?.message
  if (response && response.status < 500 && typeof reason === 'string' && reason) return reason
  // What stands before the portal refuses large files without a word.
  return response?.status === 413 ? t('editor.upload_too_large') : ''
}
