import { escapeHtml } from '@/core/html/text'
import { OfflineError } from '@/core/offline/offline-error'
import { reportApiError } from '@/core/portal/api-error'
import { isCancel, isHttpError } from '@/core/portal/http'
import { t } from '@/core/texts'
import { showToast, type Toast } from '@/core/windows/toast'

/** Answers that the app explains by itself, unless the request asks it not to. */
const explained = [400, 401, 500]

/**
 * The one way to tell a failure. After something the user did: `tellFailure(error)`, or with words of
 * one's own; the portal's reason says more and comes first. After a page's own load:
 * `tellFailure(error, { errorPage: !hasContent })`: a page with nothing to show turns into an error
 * page, one that has something stays readable and says that it isn't fresh. What was cancelled or
 * waits for the network is no failure. A rejection that nobody catches ends here as well.
 */
export function tellFailure(
  error: unknown,
  how: string | { errorPage: boolean } = t('auth.oauth.undefinedError'),
): void {
  if (isCancel(error) || (error instanceof OfflineError && error.queued)) return
  if (typeof how === 'string') tellAction(error, how)
  else if (how.errorPage) reportApiError(error)
  else if (isHttpError(error)) tell(t('components.qv-empty-screen.no_data_dummy'), 'failed-load')
}

function tellAction(error: unknown, message: string): void {
  // Without a network it is no use to try again at once.
  if (error instanceof OfflineError) return tell(error.message)
  const { response, config } = isHttpError(error) ? error : {}
  const { status = 0, data } = response ?? {}
  if (explained.includes(status) && !config?.skipErrorInterceptor) return
  const reason = status < 500 && (data as { message?: unknown } | undefined)?.message
  tell(reason && typeof reason === 'string' ? escapeHtml(reason) : message)
}

let told: Toast | undefined

function tell(message: string, id = message): void {
  void showToast({ id, message }).then((toast) => (told = toast))
}

/** Whoever tries again doesn't read of the last time beside the success. */
export const forgetFailure = () => told?.dismiss()
