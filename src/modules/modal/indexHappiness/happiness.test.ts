import { beforeEach, expect, test } from 'vitest'
import { answerWith } from '@/test-portal'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { useSendAnswers } from './send-answers'
import { answeredQuestions, useIndexHappinessStore } from './store'

connectPortalClient()
beforeEach(() => usePlatformStore().$patch({ baseUrl: 'https://portal.example' }))

const path = '/api/v1/index/happiness/poll/internal'
const session = (values: Record<number, unknown>, completed = false) => ({
  data: {
    session: {
      id: 4711,
      completed,
      questions: [7, 8, 9].map((id) => ({
        id,
        type: 'scale',
        text: '',
        value: values[id] ?? null,
        answered: id in values,
      })),
    },
  },
})
const answered = () =>
  answeredQuestions(useIndexHappinessStore().poll('internal')).map(({ value }) => value)

test('new answers aren’t overwritten by the portal’s, and each is sent once', async () => {
  const store = useIndexHappinessStore()
  const poll = store.poll('internal')
  const { sendAnswers } = useSendAnswers('internal')
  const requests = answerWith({
    [`GET ${path}`]: session({ 7: 4 }),
    async [`POST ${path}`]({ data }) {
      // The user answers another question while the first request is running, and leaves.
      if (requests.filter(({ method }) => method === 'POST').length === 1) {
        poll.unsent[9] = [15, 12]
        void sendAnswers()
      }
      return session(JSON.parse(data), 9 in JSON.parse(data))
    },
  })
  await store.getIndexHappinessByType('internal')
  poll.unsent[8] = 0
  await store.getIndexHappinessByType('internal')
  expect(answered()).toEqual([4, 0, null])

  await sendAnswers()
  await sendAnswers()
  const sent = requests
    .filter(({ method }) => method === 'POST')
    .map(({ data }) => JSON.parse(data))
  expect(sent).toEqual([
    { 7: 4, 8: 0 },
    { 7: 4, 8: 0, 9: [15, 12] },
  ])
  expect(answered()).toEqual([4, 0, [15, 12]])
  expect(poll).toMatchObject({ completed: true, unsent: {} })
})

test('answers stay after a failed request', async () => {
  const store = useIndexHappinessStore()
  answerWith({ [`GET ${path}`]: session({}), [`POST ${path}`]: { status: 502 } })
  await store.getPolls()
  // The other poll couldn't be loaded and stays hidden.
  expect(store.firstOpen?.type).toBe('internal')
  store.poll('internal').unsent[7] = 10
  const { sendAnswers, isSending } = useSendAnswers('internal')
  await sendAnswers()
  expect([isSending.value, answered()]).toEqual([false, [10, null, null]])
})

test('a completed poll doesn’t show in the banner after the next start', async () => {
  const store = useIndexHappinessStore()
  answerWith({ [`GET ${path}`]: session({}), [`POST ${path}`]: session({ 7: 4 }, true) })
  await store.getPolls()
  expect(store.lastOpen?.type).toBe('internal')
  store.poll('internal').unsent[7] = 4
  await store.sendIndexHappiness('internal')
  expect(store.lastOpen).toBeUndefined()
})

test('the banner of the last start disappears when the portal has no poll, not when it is down', async () => {
  const store = useIndexHappinessStore()
  const load = (answer: object) => {
    const noPoll = { data: { session: null } }
    answerWith({ [`GET ${path}`]: answer, [`GET ${path.replace('internal', 'external')}`]: noPoll })
    return store.getPolls()
  }
  store.lastOpen = { type: 'internal', anonymously: true }
  await load({ status: 503 })
  expect(store.invitation?.type).toBe('internal')
  await load({ data: { session: null } })
  expect(store.invitation).toBeUndefined()
})
