import { flushPromises, mount } from '@vue/test-utils'
import { expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { onRefresh, usePartsToRefresh } from './refresh'

test('parts reload with their page and when its address changes, while they are mounted', async () => {
  const component = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/person/:id', name: 'person', component },
      { path: '/people', name: 'people', component },
    ],
  })
  await router.push('/person/1')

  const load = vi.fn(() => Promise.reject(new Error('500')))
  const Part = defineComponent({ setup: () => onRefresh(load), render: () => null })
  const hasPart = ref(true)
  const Page = defineComponent({
    setup: usePartsToRefresh,
    render: () => (hasPart.value ? h(Part) : null),
  })
  const page = mount(Page, { global: { plugins: [router] } })
  expect(load).not.toHaveBeenCalled()

  await page.vm.refreshParts()
  expect(load).toHaveBeenCalledTimes(1)
  await router.push('/person/2')
  await flushPromises()
  expect(load).toHaveBeenCalledTimes(2)
  await router.push('/people')
  await flushPromises()
  expect(load).toHaveBeenCalledTimes(2)

  hasPart.value = false
  await flushPromises()
  await page.vm.refreshParts()
  expect(load).toHaveBeenCalledTimes(2)
})
