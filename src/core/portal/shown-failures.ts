import { onScopeDispose, shallowReactive, watch } from 'vue'
import { apiError } from './api-error'
import { isNotFound, type RequestError } from './http'

/** Mounted components that show their own load error. */
const failedParts = shallowReactive(new Set<symbol>())

/** Call it in a component that shows its own load errors: no toast repeats them. */
export function showsOwnErrors(hasFailed: () => boolean): void {
  const part = Symbol('part')
  watch(hasFailed, (failed) => void (failed ? failedParts.add(part) : failedParts.delete(part)), {
    flush: 'sync',
  })
  onScopeDispose(() => failedParts.delete(part))
}

/**
 * An error page, or a component that shows its own load error, stands for all other failed reads. Failed
 * writes are shown all the same, unless both have failed because the record is gone.
 */
export function isShownAlready(error: unknown): boolean {
  const isRead = (error as RequestError | undefined)?.config?.method === 'GET'
  if (apiError.showErrorPage)
    return isRead || error === apiError.error || (isNotFound(error) && isNotFound(apiError.error))
  return isRead && failedParts.size > 0
}
