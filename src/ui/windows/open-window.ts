import { markRaw, type Component } from 'vue'
import { showError } from '@/core/portal/show-error'
import { trackOpening } from '@/core/router/current'
import { pushModal } from '@/core/windows/stack'

type Loader = () => Promise<{ default: Component }>
const isLoader = (window: Component | Loader): window is Loader => typeof window === 'function'

/**
 * Opens a window and returns its answer; undefined if the user left it without one. The window is a component with
 * a `QvModal` as its root, or a function that imports it: `() => import('./ModalComments.vue')`. Only the window that
 * was tapped last opens if the code of several is loading, and none if the user leaves the page meanwhile.
 */
export async function openWindow<Answer = unknown>(
  window: Component | Loader,
  props: Record<string, unknown> = {},
): Promise<Answer | undefined> {
  const component = isLoader(window) ? await loadWindow(window) : window
  if (!component) return undefined
  return new Promise((resolve) => {
    pushModal('window', {
      component: markRaw(component),
      props: { ...props, open: true },
      listeners: { closed: (answer) => resolve(answer as Answer | undefined) },
    })
  })
}

/** Resolves to undefined if the window isn't wanted any more, or if its code can't be loaded. */
async function loadWindow(load: Loader): Promise<Component | undefined> {
  const isWanted = trackOpening()
  const component = await load().catch((error) => void (isWanted() && showError(error)))
  return isWanted() ? component?.default : undefined
}
