import { onScopeDispose, reactive } from 'vue'
import type { AxiosResponse } from 'axios'
import { useNetworkStore } from '@/core/offline/network'
import { OfflineError } from '@/core/offline/offline-error'
import { isCancel, type RequestError } from './http'

interface ApiError {
  isActive: boolean
  error: unknown
  message: string
  isOffline: boolean
  response: AxiosResponse | null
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

interface ReportOptions {
  showErrorPage?: boolean
  override?: boolean
}

/**
 * Records a failed request. The first error of a page holds; only an error page that is still to be
 * shown comes after one that showed none.
 */
export function reportApiError(
  error: unknown,
  { showErrorPage = true, override = false }: ReportOptions = {},
): void {
  if (typeof error !== 'object' || error === null || isCancel(error)) return
  // The page's header tells that there is no network.
  if (error instanceof OfflineError) return
  const needsPage = showErrorPage && !apiError.showErrorPage
  if (apiError.isActive && !override && !needsPage) return
  const { response, message } = error as RequestError
  setApiError({
    error,
    message: (response?.data as { message?: string } | undefined)?.message ?? message ?? '',
    isOffline: useNetworkStore().isOffline,
    response: response ?? null,
    status: response?.status ?? null,
    showErrorPage,
  })
}

/** The same for a page's own loads: what fails when the page has been left is told to nobody. */
export function usePageErrors(): typeof reportApiError {
  let isLeft = false
  onScopeDispose(() => (isLeft = true))
  return (error, options) => {
    if (!isLeft) reportApiError(error, options)
  }
}
