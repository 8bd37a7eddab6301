import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, expect, test, vi } from 'vitest'
import VirtualList from './VirtualList.vue'

afterEach(() => vi.unstubAllGlobals())

test('a virtual list renders only the items that have come near the screen or are needed', async () => {
  const observers: ((entries: object[]) => void)[] = []
  const scrollTo = (target: Element) => {
    for (const tell of observers) tell([{ target, isIntersecting: true }])
  }
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (entries: object[]) => void) {
        observers.push(tell)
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

  scrollTo(list.element.lastElementChild!)
  await flushPromises()
  scrollTo(list.element.lastElementChild!.lastElementChild!)
  await flushPromises()
  expect(list.text()).toContain('item 999.')
})
