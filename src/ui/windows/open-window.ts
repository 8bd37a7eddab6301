import { markRaw, type Component } from 'vue'
import { showError } from '@/core/portal/show-error'
import { trackPage } from '@/core/router/current'
import { modalsStack, pushModal, type ModalStackItem } from '@/core/windows/stack'

type Loader = () => Promise<{ default: Component }>
const isLoader = (window: Component | Loader): window is Loader => typeof window === 'function'

/**
 * Opens a module's window from code and waits for its answer; nothing when it was left without one.
 * The window is a component whose root is a `QvModal`; `() => import('./ModalComments.vue')` loads it
 * first; who taps again meanwhile gets one window, and the later call no answer. Who has left the page
 * by then gets none.
 */
export async function openWindow<Answer = unknown>(
  window: Component | Loader,
  props: Record<string, unknown> = {},
): Promise<Answer | undefined> {
  const before = new Set(modalsStack)
  const isOnPage = trackPage()
  // Without a network the window may be out of reach.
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
