import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { vLongPress } from './long-press'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

type Step = string | number | [name: string, settings: PointerEventInit]

const down: Step = ['pointerdown', { isPrimary: true, pointerType: 'touch' }]

it.each<[name: string, steps: Step[], times: number]>([
  ['a finger held still', [down, 400, 'pointerup'], 1],
  ['a tap', [down, 300, 'pointerup', 400], 0],
  ['a finger that scrolls', [down, 100, ['pointermove', { clientY: 11 }], 400], 0],
  ['a finger that trembles', [down, 100, ['pointermove', { clientY: 9 }], 400], 1],
  ['the phone’s own menu after it', [down, 500, 'contextmenu', 'pointerup'], 1],
  ['the menu key, some time after a finger', [down, 500, 'pointerup', 2000, 'contextmenu'], 2],
])('%s', (_name, steps, times) => {
  const press = vi.fn<() => void>()
  const page = mount(
    { template: '<p v-press="press">Привет</p>', setup: () => ({ press }) },
    { global: { directives: { press: vLongPress } }, attachTo: document.body },
  )
  for (const step of steps) {
    if (typeof step === 'number') vi.advanceTimersByTime(step)
    else {
      const [name, settings] = typeof step === 'string' ? [step, {}] : step
      page.element.dispatchEvent(new PointerEvent(name, { cancelable: true, ...settings }))
    }
  }
  expect(press).toHaveBeenCalledTimes(times)
  page.unmount()
})
