import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import { beforeEach, vi } from 'vitest'
import { actionNames } from '@/core/store/actions'
import { lifetime } from '@/core/store/lifetime'
import { persistence, reopenPersistence } from '@/core/store/persistence'

/** One second is too short where many tests run side by side. */
const { waitFor } = vi
vi.waitFor = (check, options = 50_000) => waitFor(check, options)

/** The page of the unit tests lacks it; there, too, a fault fails the run. */
globalThis.reportError ??= (error) =>
  queueMicrotask(() => {
    throw error
  })

/** Every test starts as the app does on a new phone. */
beforeEach(() => {
  reopenPersistence()
  localStorage.clear()
  restartApp()
})

/** As after a restart: new stores over what the phone has kept. */
export function restartApp(): void {
  reopenPersistence()
  const pinia = createPinia()
  for (const plugin of [persistence, lifetime, actionNames]) pinia.use(plugin)
  createApp({}).use(pinia)
  setActivePinia(pinia)
}

/**
 * The page of the unit tests tells a node's name only through the node's own class; the HTML cleaner
 * asks the class that all nodes share, and would take every element for a forbidden one.
 */
const shared = Object.getOwnPropertyDescriptor(Node.prototype, 'nodeName')?.get
Object.defineProperty(Node.prototype, 'nodeName', {
  configurable: true,
  get(this: Node): string {
    let own: object = Object.getPrototypeOf(this)
    while (own !== Node.prototype) {
      const getter = Object.getOwnPropertyDescriptor(own, 'nodeName')?.get
      if (getter) return getter.call(this)
      own = Object.getPrototypeOf(own)
    }
    return shared?.call(this)
  },
})
