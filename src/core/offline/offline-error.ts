import { isCancel, isHttpError } from '@/core/portal/http'

/**
 * Why a call made without a network did nothing now. A queued write is no success, since the portal
 * hasn't seen it, and no failure either: it goes out by itself later.
 */
export class OfflineError extends Error {
  override name = 'OfflineError'

  constructor(
    message: string,
    readonly queued: boolean,
    /** By this `refusalOf` tells how the write has ended. */
    readonly id = '',
  ) {
    super(message)
  }
}

/** No answer, or one that says nothing of the write itself: it may be sent again. */
export function isForLater(error: unknown): boolean {
  if (error instanceof OfflineError || isCancel(error)) return true
  if (!isHttpError(error)) return false
  const status = error.response?.status ?? 500
  return status >= 500 || [401, 408, 429].includes(status)
}

export function isQueued(error: unknown): error is OfflineError {
  return error instanceof OfflineError && error.queued
}
