import { beforeEach, expect, test } from 'vitest'
import { Failure } from '@/core/failure'
import { useNetworkStore } from '@/core/offline/network'
import { OfflineError } from '@/core/offline/offline-error'
import { settleOutcome } from '@/core/offline/outcomes'
import { connectPortalClient } from '@/core/portal/connect'
import { portalHttpClient } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import { toasts } from '@/core/windows/toast'
import { answerWith } from '@/test-portal'
import { entityTable } from './entities'

connectPortalClient()
const notes = entityTable<{ id: number; title: string; vote: number }>('notes', () => ({
  title: '',
  vote: 0,
}))
const later = (ms = 0) => new Promise((resolve) => setTimeout(resolve, ms))
const shown = () => notes.get(5)!.vote

beforeEach(() => {
  usePlatformStore().baseUrl = 'https://portal.example'
  useNetworkStore().setStatus(true)
  toasts.splice(0)
  notes.put({ id: 5, title: 'a', vote: 0 })
})

test.each([
  ['both accepted, the first late', [30, 0], []],
  ['both lost', [30, 0], [1, 2]],
  ['the first lost', [0, 30], [1]],
  ['the second lost', [0, 30], [2]],
])('after two quick taps the screen shows the portal’s value: %s', async (_, delays, lost) => {
  let held = 0
  let tries = 0
  const tap = () => {
    const vote = 1 - shown()
    return notes.change(5, { vote }, async () => {
      tries += 1
      const own = tries
      await later(delays[own - 1])
      if (lost.includes(own)) throw new Failure('Network Error')
      held = vote
    })
  }
  await Promise.all([tap(), tap()])
  expect(shown()).toBe(held)
  expect(toasts).toHaveLength(lost.includes(2) ? 1 : 0)
})

test.each([
  ['both refused', [1, 2], [true, true], 0],
  ['the second refused', [1, 2], [false, true], 1],
  ['the first refused', [1, 2], [true, false], 2],
  ['the first refused, the third is the same', [1, 0, 1], [true, false, false], 1],
])('of queued changes the accepted value stays: %s', async (_, votes, refused, expected) => {
  for (const [i, vote] of votes.entries())
    await notes.change(5, { vote }, () =>
      Promise.reject(new OfflineError('', true, `vote ${i + 1}`)),
    )
  expect(shown()).toBe(votes.at(-1))
  for (const [i, isRefused] of refused.entries()) {
    settleOutcome(`vote ${i + 1}`, isRefused ? { refusal: new Failure('Refused') } : {})
    await later()
  }
  expect(shown()).toBe(expected)
})

test('a change that is answered with 404 removes its record, unless the table keeps it', async () => {
  const lasting = entityTable<{ id: number; vote: number }>('lasting', () => ({ vote: 0 }), {
    keepsMissing: true,
  })
  lasting.put({ id: 5 })
  answerWith({ 'POST /vote': () => Promise.resolve({ status: 404 }) })
  const vote = () => portalHttpClient.post('/vote')
  expect(await notes.change(5, { vote: 1 }, vote)).toBe(false)
  expect(await lasting.change(5, { vote: 1 }, vote)).toBe(false)
  expect([notes.get(5), lasting.get(5)]).toEqual([undefined, { id: 5, vote: 0 }])
  expect(toasts[0]!.message).toBe('Этого на портале больше нет.')
})

test('answers that were requested before a change don’t revert it, later ones do', async () => {
  let vote = 0
  const older: (() => void)[] = []
  answerWith({
    'GET /old': () =>
      new Promise((resolve) => older.push(() => resolve({ data: { id: 5, title: 'b', vote: 0 } }))),
    'GET /new': async () => ({ data: { id: 5, vote } }),
  })
  const read = async (path: string) => notes.put((await portalHttpClient.get<object>(path)).data)
  const before = [read('/old'), read('/old')]
  await later()
  const sent = notes.change(5, { vote: 1 }, () => later(5))
  older[0]!()
  await before[0]
  expect(notes.get(5)).toMatchObject({ title: 'b', vote: 1 })
  await sent
  older[1]!()
  await before[1]
  expect(shown()).toBe(1)

  // Older answers count for a second longer, as they may be read late.
  await later(1100)
  vote = 7
  await read('/new')
  expect(shown()).toBe(7)
})

test.each([
  ['was changed just before', [], 7],
  ['is being changed', [1], 1],
  ['is being changed, which the portal refuses', [2], 7],
  ['is being changed twice, which it refuses once', [1, 2], 1],
])('the answer to a write tells about another record, which %s', async (_, votes, expected) => {
  answerWith({ 'GET /old': async () => (await later(10), { data: { id: 5, vote: 0 } }) })
  const older = portalHttpClient.get<object>('/old').then(({ data }) => notes.put(data))
  await notes.change(5, { vote: 1 }, () => later())
  const changes = votes.map((vote) =>
    notes.change(5, { vote }, async () => {
      await later(5)
      if (vote === 2) throw new Failure('Refused')
    }),
  )
  notes.putNewest(5, { vote: 7 })
  expect(shown()).toBe(votes.at(-1) ?? 7)
  await Promise.all([...changes, older])
  expect(shown()).toBe(expected)
})

test('a queued change stays; the answer’s own value counts', async () => {
  const queued = () => Promise.reject(new OfflineError('', true))
  expect(await notes.change(5, { vote: 1 }, queued)).toBe(true)
  expect(shown()).toBe(1)
  await notes.change(
    5,
    { vote: 2 },
    async () => 9,
    (vote) => ({ vote }),
  )
  expect(shown()).toBe(9)
})
