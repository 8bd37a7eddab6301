import { reportApiError } from '@/core/portal/api-error'
import { isCancel, isHttpError } from '@/core/portal/http'
import { t } from '@/core/texts'
import { showToast } from '@/core/windows/toast'

/**
 * A page with nothing to show turns into an error page. One that has something stays readable, but
 * its user must not take it for fresh.
 */
export function reportFailedLoad(error: unknown, hasContent: boolean): void {
  reportApiError(error, { showErrorPage: !hasContent })
  if (!hasContent || !isHttpError(error) || isCancel(error)) return
  const message = t('components.qv-empty-screen.no_data_dummy')
  void showToast({ id: 'failed-load', message, duration: 2000 })
}
