import { expect, test, vi } from 'vitest'
import { useNetworkStore } from '@/core/offline/network'
import { answerWith } from '@/test-portal'
import { awaitPortal, followAppState } from './await-portal'
import { usePlatformStore } from './platform'

test('the tenth loss on a page ends as soon as the first; in the background nothing is asked', async () => {
  vi.useFakeTimers()
  usePlatformStore().name = 'portal.example'
  const requests = answerWith({ 'GET /api/v1/quorvane/info': {} })
  const network = useNetworkStore()
  for (let losses = 1; losses <= 10; losses++) {
    awaitPortal()
    await vi.advanceTimersByTimeAsync(2000)
    expect(network.returns).toBe(losses)
    await vi.advanceTimersByTimeAsync(120_000)
  }
  followAppState(false)
  awaitPortal()
  await vi.advanceTimersByTimeAsync(60_000)
  expect(requests).toHaveLength(10)
  followAppState(true)
  await vi.advanceTimersByTimeAsync(0)
  expect(network.returns).toBe(11)
  vi.useRealTimers()
})
