import type { App } from 'vue'
import { CodeOfflineError } from '@/core/code-files'
import { SilentFailure } from '@/core/failure'
import { isLazyComponent } from '@/core/lazy-component'
import { showError } from '@/core/portal/show-error'
import { OfflineError } from '@/core/offline/offline-error'
import { isHttpError } from '@/core/portal/http'

const isOfPortal = (error: unknown) =>
  isHttpError(error) || error instanceof SilentFailure || error instanceof OfflineError

/** Shows errors of requests that no code has caught. */
export function showUncaughtErrors(app: App): void {
  app.config.errorHandler = (error, part) => {
    // Bugs of the app go to the console and fail tests, as without a handler.
    if (!isOfPortal(error)) reportError(error)
    else if (!isLazyComponent(part)) showError(error)
  }
  addEventListener('unhandledrejection', (event) => {
    if (!isOfPortal(event.reason)) return
    event.preventDefault()
    // The framework imports small parts by itself. The user hasn't asked for them.
    if (!(event.reason instanceof CodeOfflineError)) showError(event.reason)
  })
}
