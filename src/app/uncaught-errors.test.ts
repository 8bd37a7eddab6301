import { flushPromises } from '@vue/test-utils'
import { expect, test } from 'vitest'
import { createApp, h, ref } from 'vue'
import { lazyComponent } from '@/core/lazy-component'
import { ChunkLoadError } from '@/core/reload'
import { toasts } from '@/core/windows/toast'
import { showUncaughtErrors } from './uncaught-errors'

test('a window whose code can’t load shows an error with each tap, not before', async () => {
  const isOpen = ref(false)
  const Window = lazyComponent(() => Promise.reject(new ChunkLoadError()))
  const app = createApp(() =>
    h(Window, { open: isOpen.value, 'onUpdate:open': (value: boolean) => (isOpen.value = value) }),
  )
  showUncaughtErrors(app)
  app.mount(document.createElement('div'))
  await flushPromises()
  expect(toasts).toHaveLength(0)

  for (const _ of [1, 2]) {
    isOpen.value = true
    await flushPromises()
    expect([isOpen.value, toasts.splice(0).length]).toEqual([false, 1])
  }
})
