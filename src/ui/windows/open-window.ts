import { markRaw, type Component } from 'vue'
import { pushModal } from '@/core/windows/stack'

type Loader = () => Promise<{ default: Component }>
const isLoader = (window: Component | Loader): window is Loader => typeof window === 'function'

let count = 0

/**
 * Opens a module's window from code and waits for its answer; nothing when it was left without one.
 * The window is a component whose root is a `QvModal`; `() => import('./ModalComments.vue')` loads it
 * first.
 */
export async function openWindow<Answer = unknown>(
  window: Component | Loader,
  props: Record<string, unknown> = {},
): Promise<Answer | undefined> {
  const component = isLoader(window) ? (await window()).default : window
  count += 1
  const id = `window-${count}`
  return new Promise((resolve) => {
    pushModal({
      id,
      component: markRaw(component),
      props: { ...props, open: true },
      listeners: {
        closed: (answer) => resolve(wasForced(answer) ? undefined : (answer as Answer)),
        beforeClosed: () => {},
      },
    })
  })
}

function wasForced(answer: unknown): boolean {
  return typeof answer === 'object' && answer !== null && 'closedByForce' in answer
}
