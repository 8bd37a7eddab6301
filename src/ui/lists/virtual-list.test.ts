import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import VirtualList from './VirtualList.vue'

afterEach(() => vi.unstubAllGlobals())

test('a virtual list renders only the items that have come near the screen or are needed', async () => {
  let tell: (place: Element) => void
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(observe: (entries: object[]) => void) {
        const boundingClientRect = { top: 0, bottom: 1 }
        tell = (target) => observe([{ target, isIntersecting: true, boundingClientRect }])
      }
      observe() {}
      unobserve() {}
      disconnect() {}
    },
  )
  const items = Array.from({ length: 1000 }, (_, i) => i)
  const list = mount(VirtualList, {
    props: { items, heights: new Map(), isNeeded: (item) => item === 500 },
    slots: { default: ({ item }) => `item ${String(item)}.` },
  })
  await flushPromises()
  expect(list.text()).toBe('item 0.item 1.item 2.item 500.')
  expect(list.element.querySelectorAll('*').length).toBeLessThan(100)

  tell!(list.element.lastElementChild!)
  await flushPromises()
  tell!(list.element.lastElementChild!.lastElementChild!)
  await flushPromises()
  expect(list.text()).toContain('item 999.')
})
