import { markRaw, type Component } from 'vue'
import { showError } from '@/core/portal/show-error'
import { trackPage } from '@/core/router/current'
import { modalsStack, pushModal, type ModalStackItem } from '@/core/windows/stack'

type Loader = () => Promise<{ default: Component }>
const isLoader = (window: Component | Loader): window is Loader => typeof window === 'function'

/**
 * Opens a window and returns its answer; undefined if the user left it without one. The window is a component with
 * a `QvModal` as its root, or a function that imports it: `() => import('./ModalComments.vue')`. A second call while
 * the code is loading opens no second window. If the user leaves the page meanwhile, none opens.
 */
export async function openWindow<Answer = unknown>(
  window: Component | Loader,
  props: Record<string, unknown> = {},
): Promise<Answer | undefined> {
  const before = new Set(modalsStack)
  const isOnPage = trackPage()
  // The code can't be loaded without a network.
  const loadFailed = (error: unknown) => void (isOnPage() && showError(error))
  const component = isLoader(window) ? (await window().catch(loadFailed))?.default : window
  if (!component || !isOnPage()) return undefined
  const isNew = (item: ModalStackItem) => item.component === component && !before.has(item)
  if (modalsStack.some(isNew)) return undefined
  return new Promise((resolve) => {
    pushModal('window', {
      component: markRaw(component),
      props: { ...props, open: true },
      listeners: { closed: (answer) => resolve(answer as Answer | undefined) },
    })
  })
}
