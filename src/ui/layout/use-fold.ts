import { ref, watch, type Ref } from 'vue'
import { isReturn } from '@/core/router/go-back'
import type { Id } from '@/core/store/entities'

/** Sections that the user has opened or closed, by page and name. */
const folds = new Map<string, boolean>()

/**
 * Whether a section is open. "Back" to its page shows it as the user left it: otherwise the content below would have
 * moved.
 */
export function useFold(name: Id, isOpenAtFirst = false): Ref<boolean> {
  // Read each time: the address may be completed while the page loads.
  const key = () => `${location.pathname} ${name}`
  if (!isReturn()) folds.delete(key())
  const isOpen = ref(folds.get(key()) ?? isOpenAtFirst)
  watch(isOpen, (isNowOpen) => folds.set(key(), isNowOpen), { flush: 'sync' })
  return isOpen
}
