import { beforeEach, expect, test } from 'vitest'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { answerWith } from '@/test-portal'
import { canTryAgain, dialogs, standingOf, type DialogAttempt } from './dialog'
import { useDialogStore } from './store'

const now = Date.parse('2024-03-01T12:00:00Z')
const later = '2024-03-01T13:00:00Z'
const open = {} as DialogAttempt

test.each([
  ['no limit', 0, { attempts: 7 }, null, true],
  ['attempts left', 3, { attempts: 2 }, null, true],
  ['all used', 3, { attempts: 3 }, null, false],
  ['all used, the last one open', 3, { attempts: 3 }, open, true],
  ['the next one opens later', 0, { nextAttemptDate: later }, null, false],
  ['the next one has opened', 3, { nextAttemptDate: now - 1 }, null, true],
])('a dialogue can be started with %s', (_, attempts, status, openAttempt, can) => {
  expect(standingOf({ attempts, status, openAttempt }, now).canStart).toBe(can)
})

test('no next attempt is promised once all are used', () => {
  const status = { attempts: 3, nextAttemptDate: later }
  expect(standingOf({ attempts: 3, status, openAttempt: null }, now).waitsUntil).toBeUndefined()
  expect(standingOf({ attempts: 4, status, openAttempt: null }, now).waitsUntil).toBeDefined()
})

test.each([
  [1, 3, {}, true],
  [3, 3, {}, false],
  [1, 3, { nextAttemptDate: later }, false],
  [9, null, {}, true],
  [1, 0, {}, false],
])('after attempt %i of %j another one: %j', (attempt, attempts, status, can) => {
  expect(canTryAgain({ attempt, dialog: { attempts, status } } as DialogAttempt)).toBe(can)
})

beforeEach(() => {
  connectPortalClient()
  usePlatformStore().$patch({ baseUrl: 'https://portal.example' })
})

const choice = (id: number) => ({ id, text: `${id}`, right: 'neutral' as const })
const step = {
  dialog: {},
  dialogElement: {
    type: 'choose',
    dataElement: choice(1),
    answers: [{ dataChooseElement: choice(2) }, { dataChooseElement: choice(3) }],
  },
  dialogHistory: { attempt: 1 },
  timer: { remains: 60 },
  completionIsAvailable: false,
}

test('a choice that opens the dialogue brings its answers along, a later one stands alone', async () => {
  const store = useDialogStore()
  store.active = { id: 5, avatar: '', element: null, isTimeOver: false, canFinish: false }
  answerWith({
    'POST /api/v1/dialog/5/start': { data: step },
    'POST /api/v1/dialog/5/progress': { data: step },
  })
  const offered = () => store.active!.element!.answers!.map(({ dataChooseElement: { id } }) => id)
  await store.dialogStart(5)
  expect(offered()).toEqual([1, 2, 3])
  await store.dialogProgress({ id: 5, answerId: 2 })
  expect(offered()).toEqual([1])
})

test('an answer that comes after its page was left touches no other dialogue', async () => {
  const store = useDialogStore()
  const other = { id: 6, avatar: '', element: null, isTimeOver: false, canFinish: false }
  store.active = { ...other }
  answerWith({ 'POST /api/v1/dialog/5/progress': { data: step } })
  await store.dialogProgress({ id: 5, answerId: 2 })
  expect(store.active).toEqual(other)
  expect(dialogs.get(5)!.openAttempt).toMatchObject({ attempt: 1 })
})
