import { beforeEach, expect, test } from 'vitest'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { answerWith } from '@/test-portal'
import { canTryAgain, dialogs, attemptInfo, type DialogAttempt } from './dialog'
import { useDialogStore } from './store'

const now = Date.parse('2024-03-01T12:00:00Z')
const later = '2024-03-01T13:00:00Z'
const open = {} as DialogAttempt

test.each([
  ['without a limit', 0, { attempts: 7 }, null, true],
  ['with an attempt left', 3, { attempts: 2 }, null, true],
  ['after the last attempt', 3, { attempts: 3 }, null, false],
  ['while the last attempt is open', 3, { attempts: 3 }, open, true],
  ['before the next attempt’s date', 0, { nextAttemptDate: later }, null, false],
  ['after the next attempt’s date', 3, { nextAttemptDate: now - 1 }, null, true],
])('tells whether a dialogue can be started %s', (_, attempts, status, openAttempt, canStart) => {
  expect(attemptInfo({ attempts, status, openAttempt }, now).canStart).toBe(canStart)
})

test('there is no date of a next attempt after the last one', () => {
  const status = { attempts: 3, nextAttemptDate: later }
  expect(attemptInfo({ attempts: 3, status, openAttempt: null }, now).nextAttemptAt).toBeUndefined()
  expect(attemptInfo({ attempts: 4, status, openAttempt: null }, now).nextAttemptAt).toBeDefined()
})

test.each([
  [1, 3, {}, true],
  [3, 3, {}, false],
  [1, 3, { nextAttemptDate: later }, false],
  [9, null, {}, true],
  [1, 0, {}, false],
])(
  'after attempt %i of %j with the status %j, another one: %j',
  (attempt, attempts, status, canTry) => {
    expect(canTryAgain({ attempt, dialog: { attempts, status } } as DialogAttempt)).toBe(canTry)
  },
)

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

test('a choice at the start of a dialogue includes its answers, a later one only itself', async () => {
  const store = useDialogStore()
  store.active = { id: 5, avatar: '', element: null, isTimeOver: false, canFinish: false }
  answerWith({
    'POST /api/v1/dialog/5/start': { data: step },
    'POST /api/v1/dialog/5/progress': { data: step },
  })
  const answerIds = () => store.active!.element!.answers!.map(({ dataChooseElement: { id } }) => id)
  await store.dialogStart(5)
  expect(answerIds()).toEqual([1, 2, 3])
  await store.dialogProgress({ id: 5, answerId: 2 })
  expect(answerIds()).toEqual([1])
})

test('a late answer doesn’t change another open dialogue', async () => {
  const store = useDialogStore()
  const other = { id: 6, avatar: '', element: null, isTimeOver: false, canFinish: false }
  store.active = { ...other }
  answerWith({ 'POST /api/v1/dialog/5/progress': { data: step } })
  await store.dialogProgress({ id: 5, answerId: 2 })
  expect(store.active).toEqual(other)
  expect(dialogs.get(5)!.openAttempt).toMatchObject({ attempt: 1 })
})
