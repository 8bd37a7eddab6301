/**
 * Why a call made without a network did nothing now. A queued write is no success, since the portal
 * hasn't seen it, and no failure either: it goes out by itself later.
 */
export class OfflineError extends Error {
  override name = 'OfflineError'

  constructor(
    message: string,
    readonly queued: boolean,
    /** By this `outcomeOf` tells how the write has ended. */
    readonly id = '',
  ) {
    super(message)
  }
}

export function isQueued(error: unknown): error is OfflineError {
  return error instanceof OfflineError && error.queued
}
