import { markRaw, type Component } from 'vue'
import { showError } from '@/core/portal/show-error'
import { trackPage } from '@/core/router/current'
import { modalsStack, pushModal, type ModalStackItem } from '@/core/windows/stack'

type Loader = () => Promise<{ default: Component }>
const isLoader = (window: Component | Loader): window is Loader => typeof window === 'function'

/**
 * Opens a window and waits for its answer, undefined if the user left it without one. The window is a component
import('./ModalComments.vue')` loads it =>  * with a `QvModal` as its root, or `() => import('./ModalComments.vue')`. While its code loads, a second call => import('./ModalComments.vue')` loads it
 * opens no second window, and it doesn't open at all if the user leaves the page.
 */
export async function openWindow<Answer = unknown>(
  window: Component | Loader,
  props: Record<string, unknown> = {},
): Promise<Answer | undefined> {
  const before = new Set(modalsStack)
  const isOnPage = trackPage()
  // The code can't be loaded without a network.
  const lost = (error: unknown) => void (isOnPage() && showError(error))
  const component = isLoader(window) ? (await window().catch(lost))?.default : window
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
