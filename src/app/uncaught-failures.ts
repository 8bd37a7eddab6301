import type { App } from 'vue'
import { tellFailure } from '@/core/portal/tell-failure'
import { OfflineError } from '@/core/offline/offline-error'
import { isCancel, isHttpError } from '@/core/portal/http'

const isOfPortal = (error: unknown) =>
  isHttpError(error) || isCancel(error) || error instanceof OfflineError

/** A call to the portal whose failure nobody has caught: the user hears of it all the same. */
export function tellUncaughtFailures(app: App): void {
  app.config.errorHandler = (error) => {
    if (isOfPortal(error)) tellFailure(error)
    // As without a handler: a fault of our own shows in the console and in tests.
    else reportError(error)
  }
  addEventListener('unhandledrejection', (event) => {
    if (!isOfPortal(event.reason)) return
    event.preventDefault()
    tellFailure(event.reason)
  })
}
