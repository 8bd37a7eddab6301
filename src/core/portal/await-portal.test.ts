import { expect, test, vi } from 'vitest'
import { useNetworkStore } from '@/core/offline/network'
import { answerWith } from '@/test-portal'
import { awaitPortal, followAppState } from './await-portal'
import { connectPortalClient } from './connect'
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

test('after a while without any answer uploads and queued writes go on, too', async () => {
  vi.useFakeTimers()
  connectPortalClient()
  usePlatformStore().name = 'portal.example'
  answerWith({})
  const network = useNetworkStore()
  awaitPortal()
  await vi.advanceTimersByTimeAsync(1500)
  answerWith({ 'GET /api/v1/quorvane/info': {} })
  await vi.advanceTimersByTimeAsync(60_000)
  expect([network.reconnects, network.returns]).toEqual([1, 1])
  vi.useRealTimers()
})
