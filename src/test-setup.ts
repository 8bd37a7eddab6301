import { createPinia, setActivePinia } from 'pinia'
import { createApp } from 'vue'
import { beforeEach } from 'vitest'
import { actionNames } from '@/core/store/actions'
import { lifetime } from '@/core/store/lifetime'
import { persistence, reopenPersistence } from '@/core/store/persistence'

/** Every test starts as the app does on a new phone. */
beforeEach(() => {
  localStorage.clear()
  startAnew()
})

/** As after a restart: new stores over what the phone has kept. */
export function startAnew(): void {
  reopenPersistence()
  const pinia = createPinia()
  for (const plugin of [persistence, lifetime, actionNames]) pinia.use(plugin)
  createApp({}).use(pinia)
  setActivePinia(pinia)
}
