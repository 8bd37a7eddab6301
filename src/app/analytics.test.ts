import { expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { accountRoutes } from '@/account/routes'
import { usePlatformStore } from '@/core/portal/platform'
import { useThemingStore } from '@/core/portal/theming'
import { startAnalytics } from './analytics'

vi.mock('@/core/build', async (load) => {
  const { build } = await load<typeof import('@/core/build')>()
  return { build: { ...build, analyticsScript: 'data:text/javascript,' } }
})

test('analytics gets no address that holds a token', async () => {
  // The test's browser loads no scripts and logs each.
  vi.spyOn(process.stderr, 'write').mockReturnValue(true)
  usePlatformStore().baseUrl = 'https://portal.example'
  useThemingStore().ymCounter = 5
  const component = { render: () => null }
  const routes = accountRoutes.map(({ path, name }) => ({ path, name, component }))
  const router = createRouter({ history: createMemoryHistory(), routes })
  startAnalytics(router)
  const isLoaded = () => document.querySelector('script[src^="data:"]') !== null

  await router.push('/login/password/secret')
  await router.push('/login-oauth-result?token=secret')
  expect(isLoaded()).toBe(false)
  await router.push('/login')
  await router.push('/login/password/secret')
  await router.push('/support')
  expect(isLoaded()).toBe(true)
  const calls = JSON.stringify(window.ym?.a)
  expect(calls).toContain('"hit","/support"')
  expect(calls).not.toContain('secret')
})
