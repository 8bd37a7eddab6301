import { effectScope, ref } from 'vue'
import { mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import QvTimer from './QvTimer.vue'
import { formatSeconds, useCountdown } from './countdown'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

test.each([
  [3661, 'HH:mm:ss', '01:01:01'],
  [90_000, 'HH:mm:ss', '25:00:00'],
  [3725, 'mm:ss', '62:05'],
  [7300, 'H', '2'],
  [-1, 'mm:ss', '00:00'],
])('%i seconds in %s are %s', (seconds, format, text) => {
  expect(formatSeconds(seconds, format)).toBe(text)
})

test('counts down and ends once', async () => {
  const timer = mount(QvTimer, { props: { endTime: 3, format: 'mm:ss' } })
  expect(timer.text()).toBe('00:03')
  await vi.advanceTimersByTimeAsync(10_000)
  expect(timer.emitted('currentTime')).toEqual([[2], [1], [0]])
  expect(timer.emitted('stopTimer')).toHaveLength(1)
  expect(timer.text()).toBe('00:00')
})

test('shows the right time at once after the phone has slept', async () => {
  const timer = mount(QvTimer, { props: { endTime: 600, format: 'mm:ss' } })
  vi.setSystemTime(Date.now() + 500_000)
  document.dispatchEvent(new Event('visibilitychange'))
  await timer.vm.$nextTick()
  expect(timer.text()).toBe('01:40')
})

test.each([
  ['nothing to count', { startTime: 5, endTime: 5 }],
  ['a time that is over', { endTime: -20 }],
])('%s ends at once', (_, props) => {
  const timer = mount(QvTimer, { props })
  expect(timer.emitted()).toEqual({ stopTimer: [[]] })
})

test('counts to a new time and ends once for each', async () => {
  const until = ref<number>()
  const onEnd = vi.fn()
  const seconds = effectScope().run(() => useCountdown({ until, onEnd }))!
  expect([seconds.value, onEnd.mock.calls.length]).toEqual([0, 0])
  until.value = Date.now() + 2500
  expect(seconds.value).toBe(3)
  await vi.advanceTimersByTimeAsync(2000)
  until.value = Date.now() + 10_000
  await vi.advanceTimersByTimeAsync(1000)
  expect([seconds.value, onEnd.mock.calls.length]).toEqual([9, 0])
  await vi.advanceTimersByTimeAsync(9000)
  document.dispatchEvent(new Event('visibilitychange'))
  expect([seconds.value, onEnd.mock.calls.length]).toEqual([0, 1])
  until.value = Date.now() + 1000
  until.value = undefined
  await vi.advanceTimersByTimeAsync(2000)
  expect([seconds.value, onEnd.mock.calls.length]).toEqual([0, 1])
})

test('stops with its component', async () => {
  const timer = mount(QvTimer, { props: { direction: true, endTime: 60 } })
  timer.unmount()
  await vi.advanceTimersByTimeAsync(5000)
  expect(timer.emitted('currentTime')).toBeUndefined()
})
