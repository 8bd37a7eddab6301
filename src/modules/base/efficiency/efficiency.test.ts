import { beforeEach, expect, test } from 'vitest'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { answerWith } from '@/test-portal'
import { periodOf } from './period'
import { useEfficiencyStore, type EfficiencyPeriodValue } from './store'

test.each([
  ['10.03.2024', '09.03.2024', undefined],
  ['10.03.2024', '10.03.2024', '10.03.2024'],
  ['31.12.1999', '10.03.2024', undefined],
  ['10.03.2024', undefined, undefined],
])('a period from %s to %s', (start, end, last) => {
  expect(periodOf(start, end)?.endDate).toBe(last)
})

beforeEach(() => {
  connectPortalClient()
  usePlatformStore().$patch({ baseUrl: 'https://portal.example' })
  useAuthStore().$patch({ token: 'x', userId: 5 })
})

test('the cards show the last chosen period, in any order of answers', async () => {
  const address = 'GET /api/v1/user/5/efficiency'
  const answer = (title: string, ms: number) => async () => {
    await new Promise((resolve) => setTimeout(resolve, ms))
    return { data: { indicators: [{ id: 1, title }], periods: [] } }
  }
  answerWith({
    [address]: answer('default', 30),
    [`${address}/week`]: answer('week', 20),
    [`${address}/01.02.2024-29.02.2024`]: answer('own', 0),
  })
  const store = useEfficiencyStore()
  const own = { startDate: '01.02.2024', endDate: '29.02.2024' }
  await Promise.all(
    [null, 'week', own].map((period) => store.getData(period as EfficiencyPeriodValue)),
  )
  expect(store.items[0]!.title).toBe('own')
})

test('a period whose answer was lost is saved once', async () => {
  const periods: object[] = []
  const requests = answerWith({
    'GET /api/v1/user/5/efficiency': async () => ({ data: { indicators: [], periods } }),
    async 'POST /api/v1/user/5/efficiency/periods'() {
      periods.push({ id: periods.length + 1, periodStart: 1, periodEnd: 2 })
      return { status: 504 }
    },
  })
  const store = useEfficiencyStore()
  await store.savePeriod({ startDate: '01.02.2024', endDate: '29.02.2024' })
  expect(store.periods).toHaveLength(1)
  expect(requests.map(({ method }) => method)).toEqual(['POST', 'GET'])
})
