import { Failure, SilentFailure } from '@/core/failure'
import { isCancel, isHttpError } from '@/core/portal/http'

/** A call without a network or an answer. If it is `queued`, it has neither failed nor succeeded: it is sent later. */
export class OfflineError extends Failure {
  override name = 'OfflineError'

  constructor(
    message: string,
    readonly queued: boolean,
    /** The queued write, for `waitForOutcome`. */
    readonly id = '',
  ) {
    super(message)
  }
}

/** A change wasn't sent, as its record was changed elsewhere meanwhile. */
export class EditConflict extends Failure {
  constructor(
    readonly newest: object,
    /** The user takes the newer version; otherwise they haven't decided yet. */
    readonly isDiscarded: boolean,
  ) {
    super('The record was changed elsewhere')
  }
}

/** There was no answer, or one that says nothing about the write itself. */
export function isRetryable(error: unknown): boolean {
  if (error instanceof OfflineError || error instanceof SilentFailure) return true
  if (!isHttpError(error)) return false
  const status = error.response?.status ?? 500
  return status >= 500 || [401, 408, 429].includes(status)
}

/** The write didn't fail: its user has to sign in again first. */
export const isSessionOver = (error: unknown) =>
  isCancel(error) || (isHttpError(error) && error.response?.status === 401)

const downStatuses = [401, 429, 502, 503, 504]

/** The session is over, the portal wants a pause or its server is probably down. */
export function isPortalDown(error: unknown): boolean {
  if (!isHttpError(error)) return isRetryable(error)
  const status = error.response?.status
  return status === undefined || downStatuses.includes(status)
}

export function isQueued(error: unknown): error is OfflineError {
  return error instanceof OfflineError && error.queued
}
