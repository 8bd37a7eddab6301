import { expect, test, vi } from 'vitest'
import { throttle } from './throttle'

test('steady calls load at once, then at most every two seconds, and once after the last call', async () => {
  vi.useFakeTimers()
  const loads: number[] = []
  const start = Date.now()
  const slowLoad = async () => {
    loads.push(Date.now() - start)
    await new Promise((resolve) => setTimeout(resolve, loads.length === 2 ? 5000 : 100))
    throw new Error('Lost')
  }
  const ask = throttle(slowLoad, 2000)
  for (let event = 0; event < 160; event++) {
    ask()
    await vi.advanceTimersByTimeAsync(50)
  }
  await vi.advanceTimersByTimeAsync(20_000)
  expect(loads).toEqual([0, 2000, 7000, 9000])
  vi.useRealTimers()
})
