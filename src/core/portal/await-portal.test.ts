import { expect, test, vi } from 'vitest'
import { useNetworkStore } from '@/core/offline/network'
import { answerWith } from '@/test-portal'
import { awaitPortal } from './await-portal'
import { usePlatformStore } from './platform'

test('the tenth loss on a page ends as soon as the first', async () => {
  vi.useFakeTimers()
  usePlatformStore().name = 'portal.example'
  answerWith({ 'GET /api/v1/quorvane/info': {} })
  const network = useNetworkStore()
  for (let losses = 1; losses <= 10; losses++) {
    awaitPortal()
    await vi.advanceTimersByTimeAsync(2000)
    expect(network.returns).toBe(losses)
    await vi.advanceTimersByTimeAsync(3_600_000)
  }
  vi.useRealTimers()
})
