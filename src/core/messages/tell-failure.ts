import { isCancel, isHttpError } from '@/core/portal/http'
import { showToast } from '@/core/windows/toast'

/** The app itself explains these answers of the portal. */
const explained = [400, 401, 500]

/** Says that something a writer did came to nothing, unless it was cancelled or is explained. */
export function tellFailure(error: unknown, message: string): void {
  const status = isHttpError(error) ? error.response?.status : undefined
  if (isCancel(error) || (status && explained.includes(status))) return
  void showToast({ id: message, message })
}
