import { mount } from '@vue/test-utils'
import { nextTick, ref } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useStaggered } from './staggered'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test('new items replace the former ones one by one, also when they change meanwhile, but not under a finger', async () => {
  const items = ref(['a', 'b', 'c'])
  const list = mount({
    setup() {
      const places = useStaggered(
        () => items.value,
        (place) => place === 0,
      )
      return () => places.value.map((item) => item ?? '-').join('')
    },
  })
  const shown = () => list.text()
  const turn = () => vi.advanceTimersToNextTimerAsync()

  expect(shown()).toBe('a--')
  await vi.runAllTimersAsync()
  expect(shown()).toBe('abc')

  items.value = ['d', 'e', 'f', 'g']
  await nextTick()
  expect(shown()).toBe('abc-')
  await turn()
  expect(shown()).toBe('dbc-')

  items.value = ['h', 'e']
  await nextTick()
  expect(shown()).toBe('db')
  await turn()
  await turn()
  expect(shown()).toBe('he')

  items.value.push('i')
  await vi.runAllTimersAsync()
  expect(shown()).toBe('hei')

  const finger = (event: string) => document.body.dispatchEvent(new Event(event, { bubbles: true }))
  finger('pointerdown')
  items.value = ['j', 'e', 'i']
  await vi.advanceTimersByTimeAsync(300)
  expect(shown()).toBe('hei')
  finger('click')
  await turn()
  expect(shown()).toBe('jei')
})
