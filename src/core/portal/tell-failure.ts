import { reportFault, SilentFailure } from '@/core/failure'
import { escapeHtml } from '@/core/html/text'
import { isQueued, OfflineError, Outdated } from '@/core/offline/offline-error'
import { portalReason, reportApiError } from '@/core/portal/api-error'
import { isHttpError } from '@/core/portal/http'
import { useThemingStore } from '@/core/portal/theming'
import { Refusal } from '@/core/portal/refusal'
import { isShownAlready } from '@/core/portal/shown-failures'
import { LostCode, offerNewStart } from '@/core/start-anew'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'
import { showToast, type Toast } from '@/core/windows/toast'

/**
 * The one way to tell a failure; whoever catches one without it keeps it quiet. After something the user
 * did: `tellFailure(error)`, or with words of one's own; the portal's reason says more and comes first.
 * After a page's own load: `tellFailure(error, { errorPage: !hasContent })`: a page with nothing to show
 * turns into an error page, which speaks for whatever else it couldn't load; one that has something stays
 * readable and says that it isn't fresh. What was cancelled, waits for the network or was given up for newer
 * words is no failure. A rejection that nobody catches ends here as well. What goes on behind other pages
 * names what it is `about`.
 */
export function tellFailure(
  error: unknown,
  how: string | { errorPage: boolean } = t('auth.oauth.undefinedError'),
  about = '',
): void {
  reportFault(error)
  if (error instanceof LostCode) return offerNewStart()
  if (error instanceof SilentFailure || isQueued(error) || error instanceof Outdated) return
  if (typeof how !== 'string' && how.errorPage) return reportApiError(error)
  const status = isHttpError(error) ? error.response?.status : undefined
  // The end of the session has a notice of its own.
  if (isShownAlready(error) || status === 401) return
  if (typeof how !== 'string') {
    const missing =
      status === 403 ? refusalOf(error) : t('components.qv-empty-screen.no_data_dummy')
    if (isHttpError(error)) tell(missing, error, 'failed-load')
    return
  }
  const begin = about && `${escapeHtml(about)}: `
  if (status === 400 || status === 500) void alertOf(status, reasonOf(error) || how, begin)
  else tell(begin + (reasonOf(error) || (status === 403 ? refusalOf(error) : how)), error)
}

/** For what somebody wrote and what shows by itself that it wasn't sent: only the portal's reason adds. */
export function tellReason(error: unknown): void {
  const reason = isHttpError(error) && !isShownAlready(error) ? reasonOf(error) : ''
  if (reason) tell(reason, error)
}

/** The portal refuses what was asked, or has a fault itself: then it helps to know whom to ask. */
async function alertOf(status: 400 | 500, reason: string, begin: string): Promise<void> {
  const support = t('services.catchServerErrors.alertPopUp_500_message')
  const message = begin + (status === 500 ? support + useThemingStore().supportEmail : reason)
  // Ten photos fail at once; one word is enough.
  if (shown.has(message)) return
  shown.add(message)
  await showNotice({ header: t('services.catchServerErrors.alertPopUp_header'), message })
  shown.delete(message)
}
const shown = new Set<string>()

function reasonOf(error: unknown): string {
  // Without a network it is no use to try again at once.
  if (error instanceof OfflineError || error instanceof Refusal) return error.message
  return isHttpError(error) ? escapeHtml(portalReason(error.response)) : ''
}

/** "No access", and why. */
const refusalOf = (error: unknown) =>
  [t('errors.refused.title'), reasonOf(error)].filter(Boolean).join('. ')

let lastToast: Toast | undefined

function tell(message: string, failed: unknown, id = message): void {
  const goesWhen = () => isShownAlready(failed)
  const position = failed instanceof Refusal ? failed.position : undefined
  void showToast({ id, message, position, goesWhen }).then((toast) => (lastToast = toast))
}

/** Whoever tries again doesn't read of the last time beside the success. */
export const forgetFailure = () => lastToast?.dismiss()
