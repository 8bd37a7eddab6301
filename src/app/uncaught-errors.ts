import type { App } from 'vue'
import { CodeOfflineError } from '@/core/code-files'
import { SilentFailure } from '@/core/failure'
import { isLazyComponent } from '@/core/lazy-component'
import { showError } from '@/core/portal/show-error'
import { OfflineError } from '@/core/offline/offline-error'
import { isHttpError } from '@/core/portal/http'

const isOfPortal = (error: unknown) =>
  isHttpError(error) || error instanceof SilentFailure || error instanceof OfflineError

/** A call to the portal whose failure nobody has caught: the user hears of it all the same. */
export function showUncaughtErrors(app: App): void {
  app.config.errorHandler = (error, part) => {
    // As without a handler: a fault of our own shows in the console and in tests.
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
