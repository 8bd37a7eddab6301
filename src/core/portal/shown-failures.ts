import { onScopeDispose, shallowReactive, watch } from 'vue'
import { apiError } from './api-error'
import { isNotFound, type RequestError } from './http'

/** Parts of what is open that show in their own place that they couldn't load. */
const failedParts = shallowReactive(new Set<symbol>())

/** For a part that shows its failures itself. */
export function showsOwnErrors(hasFailed: () => boolean): void {
  const part = Symbol('part')
  watch(
    hasFailed,
    (isShownAlready) => void (isShownAlready ? failedParts.add(part) : failedParts.delete(part)),
    {
      flush: 'sync',
    },
  )
  onScopeDispose(() => failedParts.delete(part))
}

/**
 * One failure, one telling: an error page, or a part that shows its failure in its own place, speaks
 * for whatever else couldn't be read. What somebody writes meanwhile is told all the same, unless it was
 * meant for what is gone, as the page says.
 */
export function isShownAlready(error: unknown): boolean {
  const isRead = (error as RequestError | undefined)?.config?.method === 'GET'
  if (apiError.showErrorPage)
    return isRead || error === apiError.error || (isNotFound(error) && isNotFound(apiError.error))
  return isRead && failedParts.size > 0
}
