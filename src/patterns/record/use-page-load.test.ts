import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '@/core/failure'
import { useNetworkStore } from '@/core/offline/network'
import { connectPortalClient } from '@/core/portal/connect'
import { portalHttpClient } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import { apiError, setApiError } from '@/core/portal/api-error'
import { answerWith } from '@/test-portal'
import { usePageLoad, useOptionalLoad } from './use-page-load'

beforeEach(() => setApiError(null))
const turn = () => new Promise((resolve) => setTimeout(resolve))

test('a load that fails after its page was left shows no error page', async () => {
  const page = effectScope()
  const { refresh } = page.run(() => usePageLoad(() => Promise.reject(new Failure('Time-out'))))!
  page.stop()
  await turn()
  // As after a deletion that was answered late.
  await refresh()
  expect(apiError.showErrorPage).toBe(false)

  effectScope().run(() => usePageLoad(() => Promise.reject(new Failure('Time-out'))))
  await turn()
  expect(apiError.showErrorPage).toBe(true)
})

test('a request that fails doesn’t hide what the others load', async () => {
  let answer = () => {}
  let isLoaded = false
  const main = new Promise<void>((resolve) => (answer = resolve)).then(() => (isLoaded = true))
  const load = () => [Promise.reject(new Failure('Refused')), main]
  effectScope().run(() => usePageLoad(load, { hasContent: () => isLoaded }))
  await turn()
  answer()
  await turn()
  expect(apiError.showErrorPage).toBe(false)
})

test('a load that failed without a network is repeated when it is back', async () => {
  useNetworkStore().setStatus(false)
  let loads = 0
  const load = async () => {
    loads += 1
    if (useNetworkStore().isOffline) throw new Failure('Network Error')
  }
  const options = { isInWindow: true, hasContent: () => loads > 2 }
  const { isLoading } = effectScope().run(() => usePageLoad(load, options))!
  effectScope().run(() => useOptionalLoad(load))
  await turn()
  useNetworkStore().setStatus(true)
  await turn()
  expect([loads, isLoading.value]).toEqual([4, false])
  // Loaded data isn't loaded again.
  useNetworkStore().setStatus(false)
  await turn()
  useNetworkStore().setStatus(true)
  await turn()
  expect(loads).toBe(4)
})

test('a slow load isn’t sent again because another one has failed', async () => {
  const load = vi.fn(() => new Promise(() => {}))
  effectScope().run(() => usePageLoad(load))
  useNetworkStore().returns += 1
  await turn()
  expect(load).toHaveBeenCalledOnce()
})

test('loads without an answer are repeated when the portal is back, unless their page was left', async () => {
  vi.useFakeTimers()
  connectPortalClient()
  Object.assign(usePlatformStore(), { name: 'portal.example', baseUrl: 'https://portal.example' })
  answerWith({})
  const loaded = { quiet: 0, page: 0, lost: 0 }
  const load = (name: keyof typeof loaded) => async () => {
    await portalHttpClient.get(`/api/v1/${name}`)
    loaded[name] += 1
  }
  const begin = () => {
    const page = effectScope()
    const { hasFailed, isLoading } = page.run(() => {
      useOptionalLoad(load('quiet'))
      useOptionalLoad(load('lost'))
      return usePageLoad(load('page'), { isInWindow: true })
    })!
    return { page, hasFailed, isLoading }
  }
  const [left, open] = [begin(), begin()]
  await vi.advanceTimersByTimeAsync(20_000)
  left.page.stop()
  const requests = answerWith({
    'GET /api/v1/quorvane/info': {},
    'GET /api/v1/quiet': {},
    'GET /api/v1/page': {},
  })
  await vi.advanceTimersByTimeAsync(300_000)
  expect(loaded).toEqual({ quiet: 1, page: 1, lost: 0 })
  expect([open.hasFailed.value, open.isLoading.value]).toEqual([false, false])
  // What the portal never answers is requested twice a minute.
  expect(requests.length).toBeLessThan(30)
  vi.useRealTimers()
})
