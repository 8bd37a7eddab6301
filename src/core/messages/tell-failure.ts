import { escapeHtml } from '@/core/html/text'
import { OfflineError } from '@/core/offline/offline-error'
import { isCancel, isHttpError } from '@/core/portal/http'
import { showToast } from '@/core/windows/toast'

/** The app itself explains these answers of the portal. */
const explained = [400, 401, 500]

/**
 * Says that something a writer did came to nothing, unless it was cancelled or is explained. The
 * portal's reason says more than `message`.
 */
export function tellFailure(error: unknown, message: string): void {
  const { status = 0, data } = (isHttpError(error) && error.response) || {}
  if (isCancel(error) || explained.includes(status)) return
  const reason = status < 500 && (data as { message?: unknown } | undefined)?.message
  const known = reason && typeof reason === 'string' ? escapeHtml(reason) : message
  // Without a network it is no use to try again at once.
  const told = error instanceof OfflineError ? error.message : known
  void showToast({ id: told, message: told })
}
