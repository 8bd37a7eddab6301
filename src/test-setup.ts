import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import { beforeEach, vi } from 'vitest'
import { actionNames } from '@/core/store/actions'
import { lifetime } from '@/core/store/lifetime'
import { persistence, reopenPersistence } from '@/core/store/persistence'

/** The default of one second is too short when many tests run side by side. */
const { waitFor } = vi
vi.waitFor = (check, options = 50_000) => waitFor(check, options)

/** Missing in the test environment. Reported errors fail the run. */
globalThis.reportError ??= (error) =>
  queueMicrotask(() => {
    throw error
  })

/** Every test starts with an empty phone. */
beforeEach(() => {
  reopenPersistence()
  localStorage.clear()
  restartApp()
})

/** New stores with what the phone has stored, as after a restart. */
export function restartApp(): void {
  reopenPersistence()
  const pinia = createPinia()
  for (const plugin of [persistence, lifetime, actionNames]) pinia.use(plugin)
  createApp({}).use(pinia)
  setActivePinia(pinia)
}

/**
 * The HTML cleaner reads `nodeName` through the getter of `Node`. In the test environment only the subclasses
 * have a working one, and the cleaner would remove every element.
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
