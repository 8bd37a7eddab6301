import { onScopeDispose } from 'vue'
import { isStaying } from './current'

/** Tells after an `await` whether the component is still mounted. */
export function useIsMounted(): () => boolean {
  let isMounted = true
  onScopeDispose(() => (isMounted = false))
  return () => isMounted
}

/**
 * Tells after an `await` whether the user stays on the page; waits for a page that is opening. Call it before opening a
 * page without a tap, as the first tab or what was saved: that would cancel the page that the user has chosen.
 */
export function useIsStaying(): () => Promise<boolean> {
  const isMounted = useIsMounted()
  return async () => isMounted() && isStaying()
}
