import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { useUsersStore } from '@/core/session/users'
import { answerWith } from '@/test-portal'
import { chosenMonth, monthTitle, pastMonths } from './months'
import { isNewAward, seesAllAwards, starUsers, visibleAwards, type StarHistory } from './star'
import { useStarsStore } from './store'

const seconds = (date: string) => String(Date.parse(date) / 1000)

beforeEach(() => {
  setActivePinia(createPinia())
  useUsersStore().me = { id: 7 }
  vi.useFakeTimers({ now: new Date('2027-01-15T12:00:00') })
})
afterEach(() => vi.useRealTimers())

const award = (id: number, author: number | string) =>
  ({ id, author: { id: author, name: '' } }) as StarHistory

test.each([
  ['a colleague, hidden awards', 3, {}, [2]],
  ['a colleague, visible awards', 3, { isVisibleReward: true }, [1, 2]],
  ['a colleague, finished nomination', 3, { isFinishedNomination: true }, [1, 2]],
  ['the user', '7', {}, [1, 2]],
])('visible awards of %s', (_person, id, nomination, visible) => {
  // Ids come as numbers and as texts.
  const person = { id, starHistories: [award(1, 5), award(2, '7')] }
  expect(visibleAwards(person, nomination).map((award) => award.id)).toEqual(visible)
  expect(seesAllAwards(person, nomination)).toBe(visible.length === 2)
})

test.each([
  ['2027-01-14T11:30:00', true],
  ['2027-01-14T11:00:00', false],
  ['2027-01-15T12:05:00', true],
])('an award of %s is new: %s', (date, isNew) => {
  expect(isNewAward({ date: seconds(date) })).toBe(isNew)
})

test('past months can be chosen, the last one by default, also at New Year', () => {
  const periods = ['2027-01-01', '2026-12-01', '2026-11-01'].map((day, id) => ({
    id,
    start: seconds(`${day}T00:00:00`),
  }))
  expect(pastMonths(periods).map(monthTitle)).toEqual(['Декабрь 2026', 'Ноябрь 2026'])
  expect(chosenMonth(periods, null)?.id).toBe(1)
  expect(chosenMonth(periods, '2')?.id).toBe(2)
})

test('ignores a late answer of another nomination', async () => {
  connectPortalClient()
  usePlatformStore().baseUrl = 'https://portal.example'
  const store = useStarsStore()
  answerWith({
    async 'GET /api/v1/stars/user/3'() {
      store.openNomination('spring')
      return { data: { user: { id: 3, starHistories: [award(1, 7)] }, rewards: [{ id: 1 }] } }
    },
  })
  await store.getUserById({ id: 3 })
  expect([starUsers.get(3), store.rewards]).toEqual([undefined, []])
})

test('a chosen month without winners gives way to the last one', async () => {
  connectPortalClient()
  usePlatformStore().baseUrl = 'https://portal.example'
  const store = useStarsStore()
  answerWith({
    'GET /api/v1/stars/nominationList': { data: { starNominations: [{ type: 'default' }] } },
    async 'GET /api/v1/stars/winners'({ params }) {
      return { data: { users: params.periodId ? [] : [{ id: 3 }] } }
    },
  })
  store.selectPeriod(202610)
  await store.getWinners()
  expect([store.selectedPeriod, store.winners?.length]).toEqual([null, 1])
})
