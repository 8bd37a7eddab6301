import { Failure, SilentFailure } from '@/core/failure'
import { isCancel, isHttpError } from '@/core/portal/http'

/**
 * Why a call made without a network did nothing now. A queued write is no success, since the portal
 * hasn't seen it, and no failure either: it goes out by itself later.
 */
export class OfflineError extends Failure {
  override name = 'OfflineError'

  constructor(
    message: string,
    readonly queued: boolean,
    /** By this `waitForRefusal` tells how the write has ended. */
    readonly id = '',
  ) {
    super(message)
  }
}

/** A change wasn't sent: its record was changed elsewhere since it was begun, and that holds for now. */
export class EditConflict extends Failure {
  constructor(
    readonly newest: object,
    /** Its writer takes the newer words; otherwise they haven't decided yet. */
    readonly isGivenUp: boolean,
  ) {
    super('The record was changed elsewhere')
  }
}

/** No answer, or one that says nothing of the write itself: it may be sent again. */
export function isRetryable(error: unknown): boolean {
  if (error instanceof OfflineError || error instanceof SilentFailure) return true
  if (!isHttpError(error)) return false
  const status = error.response?.status ?? 500
  return status >= 500 || [401, 408, 429].includes(status)
}

/** The write didn't fail: its user has to sign in again first. */
export const isSessionOver = (error: unknown) =>
  isCancel(error) || (isHttpError(error) && error.response?.status === 401)

/** The session is over, the portal wants a pause, or nothing stands behind its address just now. */
const away = [401, 429, 502, 503, 504]

/** The portal can't be reached, whatever is sent. */
export function isPortalDown(error: unknown): boolean {
  if (!isHttpError(error)) return isRetryable(error)
  const status = error.response?.status
  return status === undefined || away.includes(status)
}

export function isQueued(error: unknown): error is OfflineError {
  return error instanceof OfflineError && error.queued
}
