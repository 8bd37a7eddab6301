import { onScopeDispose } from 'vue'

/**
 * For a page that leads on once something slow has come: gives the question whether it is still there.
 * Whoever has left meanwhile isn't called away from where they are.
 */
export function useIsMounted(): () => boolean {
  let isMounted = true
  onScopeDispose(() => (isMounted = false))
  return () => isMounted
}
