import { expect, test, vi } from 'vitest'
import { answerWith } from '@/test-portal'
import { connectPortalClient } from '@/core/portal/connect'
import { setAppModules } from '@/core/modules/registry'
import { usePlatformStore } from '@/core/portal/platform'
import { modules } from '@/modules'
import { useDashboardStore } from '@/modules/core/dashboard/store'
import { useDayQuestionStore } from '@/modules/modal/dayQuestion/store'
import { usePollStore } from './store'

connectPortalClient()

test('answers given while the home page is loading aren’t overwritten by its data', async () => {
  setAppModules(modules)
  usePlatformStore().$patch({ baseUrl: 'https://portal.example' })
  const question = { text: 'Чай?', answers: [{ id: 1, text: 'Да', percent: 50 }], multiple: false }
  const tea = (status: string) => ({ ...question, id: 5, status: { status, answers: [1] } })
  const day = (status: number) => ({ ...question, status, score: 5, timer: 60 })
  const home = () => ({ data: { poll: { polls: [tea('none')] }, dayquestion: day(0) } })
  let arrive = (_answer: object) => {}
  answerWith({
    'GET /api/v1/dashboard_new': () => new Promise((resolve) => (arrive = resolve)),
    'POST /api/v1/poll/5': { data: { data: tea('complete') } },
    'GET /api/v1/dayquestion': { data: { data: day(0) } },
    'POST /api/v1/dayquestion/answer': { data: { data: day(1) } },
  })
  const polls = usePollStore()
  const daily = useDayQuestionStore()
  const states = () => [polls.polls[0]?.status.status, daily.dayQuestion?.status]
  async function load(meanwhile = async () => {}) {
    const loaded = useDashboardStore().getData()
    await new Promise((go) => setTimeout(go))
    await meanwhile()
    arrive({ data: home() })
    await loaded
    await vi.dynamicImportSettled()
  }

  await load()
  expect(states()).toEqual(['none', 'open'])
  await load(async () => {
    await polls.sendActivePollAnswers({ id: 5, answers: [1] })
    await daily.sendDayQuestionAnswers({ text: 'Чай?', answers: [1] })
  })
  expect(states()).toEqual(['complete', 'right'])
  // A later answer of the portal counts again.
  await load()
  expect(states()).toEqual(['none', 'open'])
})

test('the open poll stays open when others are added or removed', () => {
  const store = usePollStore()
  const answer = (ids: number[]) => ({
    polls: ids.map((id) => ({ id, text: '', answers: [], status: { status: 'none' } })),
  })
  store.setHome(answer([1, 2, 3]), 1)
  store.open(1)
  for (const ids of [[2, 3], [5, 1, 2], [2]]) {
    store.setHome(answer(ids), 1)
    expect(store.polls[store.activePollIndex]!.id).toBe(2)
  }
})

test('the user’s answers may come as a numbered record, and an empty list of polls may be left out', () => {
  const store = usePollStore()
  const status = { status: 'complete', answers: { 0: 4, 2: 2 } }
  store.setHome({ polls: [{ id: 1, text: '', answers: [{ id: 4, text: 'Да' }], status }] }, 1)
  expect(store.polls[0]).toMatchObject({ answers: [{ percent: 0 }], status: { answers: [4, 2] } })
  store.setHome({}, 1)
  expect(store.polls).toEqual([])
})
