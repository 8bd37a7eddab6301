import { Failure, reportFault, SilentFailure } from '@/core/failure'
import { escapeHtml } from '@/core/html/text'
import { isQueued, OfflineError, EditConflict } from '@/core/offline/offline-error'
import { portalReason, reportApiError } from '@/core/portal/api-error'
import { isHttpError } from '@/core/portal/http'
import { useThemingStore } from '@/core/portal/theming'
import { Refusal } from '@/core/portal/refusal'
import { isShownAlready } from '@/core/portal/shown-failures'
import { ChunkLoadError, offerReload } from '@/core/reload'
import { t } from '@/core/texts'
import { showNotice } from '@/core/windows/alert'
import { showToast, type Toast } from '@/core/windows/toast'

/**
 * Shows why something that the user did has failed. The portal's own reason comes before `text`; `about`
 * names the record when the user may be on another page by now. Cancelled and queued requests show nothing.
 */
export function showError(
  error: unknown,
  text = t('auth.oauth.undefinedError'),
  about = error instanceof Failure ? error.about : '',
): void {
  if (isSilent(error) || isShownElsewhere(error)) return
  const status = statusOf(error)
  const prefix = about && `${escapeHtml(about)}: `
  if (status === 400 || status === 500) void showAlert(status, reasonOf(error) || text, prefix)
  else show(prefix + (reasonOf(error) || (status === 403 ? noAccess(error) : text)), error)
}

/** Shows that a page couldn't load its data: in a toast, or with `errorPage` in place of the page. */
export function showLoadError(error: unknown, { errorPage = false } = {}): void {
  if (isSilent(error)) return
  if (errorPage) return reportApiError(error)
  if (!isHttpError(error) || isShownElsewhere(error)) return
  const isForbidden = statusOf(error) === 403
  const reason = isForbidden ? noAccess(error) : reasonOf(error)
  const text = reason || t('components.qv-empty-screen.no_data_dummy')
  show(text, error, 'failed-load')
}

const statusOf = (error: unknown) => (isHttpError(error) ? error.response?.status : undefined)

/** Whether the user needn't see the error. Reports bugs of the app to the console. */
function isSilent(error: unknown): boolean {
  reportFault(error)
  if (error instanceof ChunkLoadError) offerReload()
  const isKnown = error instanceof SilentFailure || error instanceof EditConflict
  return error instanceof ChunkLoadError || isKnown || isQueued(error)
}

/** Shown by an error page, by the failed part itself or, for a 401, by `refuseToken`. */
const isShownElsewhere = (error: unknown) => isShownAlready(error) || statusOf(error) === 401

/** Shows only the portal's reason, where the unsent text itself shows that sending failed. */
export function showReason(error: unknown): void {
  const reason = isHttpError(error) && !isShownAlready(error) ? reasonOf(error) : ''
  if (reason) show(reason, error)
}

/** The text for an error of the portal, whose own message doesn't help the user. */
export const supportText = () =>
  t('services.catchServerErrors.alertPopUp_500_message') + useThemingStore().supportEmail

/** Shows a refusal with its reason, an error of the portal with the support's address. */
async function showAlert(status: 400 | 500, reason: string, prefix: string): Promise<void> {
  const message = prefix + (status === 500 ? supportText() : reason)
  // Several uploads can fail at once.
  if (open.has(message)) return
  open.add(message)
  await showNotice({ header: t('services.catchServerErrors.alertPopUp_header'), message })
  open.delete(message)
}
const open = new Set<string>()

function reasonOf(error: unknown): string {
  if (error instanceof OfflineError || error instanceof Refusal) return error.message
  return isHttpError(error) ? escapeHtml(portalReason(error.response)) : ''
}

const noAccess = (error: unknown) =>
  [t('errors.refused.title'), reasonOf(error)].filter(Boolean).join('. ')

let lastToast: Toast | undefined

function show(message: string, error: unknown, id = message): void {
  const dismissWhen = () => isShownAlready(error)
  const position = error instanceof Refusal ? error.position : undefined
  void showToast({ id, message, position, dismissWhen }).then((toast) => (lastToast = toast))
}

/** Call it before a new attempt. */
export const dismissErrorToast = () => lastToast?.dismiss()
