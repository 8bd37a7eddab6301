import { escapeHtml } from '@/core/html/text'
import { OfflineError } from '@/core/offline/offline-error'
import { portalReason, reportApiError } from '@/core/portal/api-error'
import { isCancel, isHttpError, type RequestError } from '@/core/portal/http'
import { isTold } from '@/core/portal/told'
import { t } from '@/core/texts'
import { showToast, type Toast } from '@/core/windows/toast'

/** Answers that the app explains by itself, unless the request asks it not to. */
const explained = [400, 401, 500]

/**
 * The one way to tell a failure. After something the user did: `tellFailure(error)`, or with words of
 * one's own; the portal's reason says more and comes first. After a page's own load:
 * `tellFailure(error, { errorPage: !hasContent })`: a page with nothing to show turns into an error
 * page, which speaks for whatever else it couldn't load; one that has something stays readable and
 * says that it isn't fresh. What was cancelled or waits for the network is no failure. A
 * rejection that nobody catches ends here as well.
 */
export function tellFailure(
  error: unknown,
  how: string | { errorPage: boolean } = t('auth.oauth.undefinedError'),
): void {
  if (isCancel(error) || (error instanceof OfflineError && error.queued)) return
  if (typeof how !== 'string' && how.errorPage) return reportApiError(error)
  if (isTold(error) || (isHttpError(error) && isExplained(error))) return
  if (typeof how === 'string') tell(reasonOf(error) || how, error)
  else if (isHttpError(error)) {
    tell(t('components.qv-empty-screen.no_data_dummy'), error, 'failed-load')
  }
}

/**
 * For what somebody wrote and what shows by itself that it wasn't sent: only the portal's reason adds
 * to that. Its call says `skipErrorInterceptor`.
 */
export function tellReason(error: unknown): void {
  if (isHttpError(error) && portalReason(error.response)) tellFailure(error)
}

const isExplained = ({ response, config }: RequestError) =>
  explained.includes(response?.status ?? 0) && !config?.skipErrorInterceptor

function reasonOf(error: unknown): string {
  // Without a network it is no use to try again at once.
  if (error instanceof OfflineError) return error.message
  return isHttpError(error) ? escapeHtml(portalReason(error.response)) : ''
}

let told: Toast | undefined

function tell(message: string, failed: unknown, id = message): void {
  const goesWhen = () => isTold(failed)
  void showToast({ id, message, goesWhen }).then((toast) => (told = toast))
}

/** Whoever tries again doesn't read of the last time beside the success. */
export const forgetFailure = () => told?.dismiss()
