import { onScopeDispose } from 'vue'

/** Tells after an `await` whether the component is still mounted. */
export function useIsMounted(): () => boolean {
  let isMounted = true
  onScopeDispose(() => (isMounted = false))
  return () => isMounted
}
