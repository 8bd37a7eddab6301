import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { useNetworkStore } from '@/core/offline/network'
import { RequestError } from '@/core/portal/http'
import { apiError, setApiError } from '@/core/portal/api-error'
import { usePageLoad, useQuietLoad } from './use-page-load'

beforeEach(() => setApiError(null))
const turn = () => new Promise((resolve) => setTimeout(resolve))

test('what fails after its page was left breaks no other page', async () => {
  const page = effectScope()
  page.run(() => usePageLoad(() => Promise.reject(new Error('Time-out'))))
  page.stop()
  await turn()
  expect(apiError.showErrorPage).toBe(false)

  effectScope().run(() => usePageLoad(() => Promise.reject(new Error('Time-out'))))
  await turn()
  expect(apiError.showErrorPage).toBe(true)
})

test('what was missed without a network is loaded once it is back', async () => {
  useNetworkStore().setStatus(false)
  let loads = 0
  const load = async () => {
    loads += 1
    if (useNetworkStore().isOffline) throw new Error('Network Error')
  }
  const { isLoading } = effectScope().run(() => usePageLoad(load, { hasContent: () => loads > 2 }))!
  effectScope().run(() => useQuietLoad(load))
  await turn()
  useNetworkStore().setStatus(true)
  await turn()
  expect([loads, isLoading.value]).toEqual([4, false])
  // What has come isn't asked for again.
  useNetworkStore().setStatus(false)
  await turn()
  useNetworkStore().setStatus(true)
  await turn()
  expect(loads).toBe(4)
})

test('what a page can do without comes once a portal that was away answers again, unless the page was left', async () => {
  vi.useFakeTimers()
  const away = () => Promise.reject(new RequestError('Bad gateway'))
  const load = vi.fn(away)
  const page = effectScope()
  page.run(() => useQuietLoad(load))
  await vi.advanceTimersByTimeAsync(20_000)
  expect(load).toHaveBeenCalledTimes(3)
  page.stop()
  await vi.advanceTimersByTimeAsync(300_000)
  expect(load).toHaveBeenCalledTimes(3)
  vi.useRealTimers()
})
