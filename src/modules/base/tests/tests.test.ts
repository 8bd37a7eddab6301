import { beforeEach, describe, expect, test, vi } from 'vitest'
import { RequestError } from '@/core/portal/http'
import { setTexts } from '@/core/texts/texts'
import { answerWith } from '@/test-portal'
import { useAttemptsStore } from './attempts'
import { conditionsOf, formatWait, resultsOf } from './info'
import {
  attemptsLeft,
  putTests,
  readSession,
  tests,
  type TestRecord,
  type TestSession,
} from './test'
import texts from './texts/ru.json'
import { verdictOf } from './verdict'

setTexts('ru', 'modules', texts)
const status = { status: 'none', attempts: 0, available: true, percent: null } as const

function record(fields: Partial<TestRecord>): TestRecord {
  putTests([{ id: 5, status, attemptsTotal: 3, ...fields }])
  return tests.get(5)!
}

test.each<[attemptsTotal: number | null, attempts: number, left: number, shown: unknown]>([
  [null, 7, Infinity, undefined],
  [3, 0, 3, 3],
  [3, 1, 2, '1/3'],
  [3, 5, 0, '3/3'],
  [0, 0, 0, undefined],
])('of %s attempts %s were used: %s are left', (attemptsTotal, attempts, left, shown) => {
  const testRecord = record({ attemptsTotal, status: { ...status, attempts } })
  expect(attemptsLeft(testRecord)).toBe(left)
  expect(conditionsOf(testRecord)[0]?.counter).toBe(shown)
})

test.each([
  [600, '10 минут'],
  [100, '1,7 минуты'],
  [30, '0,5 минуты'],
])('shows a limit of %i seconds as %s', (secondsTotal, text) => {
  const [limit] = conditionsOf(record({ attemptsTotal: null, secondsTotal }))
  expect(`${limit?.counter} ${limit?.description}`).toBe(text)
})

test('results show 0 per cent, but no unknown percentage', () => {
  const counters = (fields: Partial<TestRecord['status']>) =>
    resultsOf(record({ status: { ...status, attempts: 1, ...fields } })).map(
      ({ counter }) => counter,
    )
  expect(counters({ percent: 0, status: 'fail' })).toEqual(['0%', undefined])
  expect(counters({ status: 'success' })).toEqual([undefined])
  expect(counters({ percent: 80, status: 'review' })).toEqual(['80%'])
  expect(counters({ attempts: 0, percent: 80 })).toEqual([])
})

test.each([
  [30, '1 минуту'],
  [90, '2 минуты'],
  [120, '3 минуты'],
  [3600 * 24 * 40 + 3540, '40 дней 1 час'],
])('shows a pause of %s seconds as %s', (seconds, text) => expect(formatWait(seconds)).toBe(text))

describe('the verdict', () => {
  const result = { status: 'success', percent: 100, scoreTotal: 60 } as TestSession
  test.each<[string, Partial<TestSession>, Partial<TestRecord>, RegExp]>([
    [
      'without mistakes',
      {},
      { status: { ...status, percent: 100 } },
      /^Тест пройден 60 .*блестяще/,
    ],
    [
      'when more points are possible',
      { percent: 80 },
      { scoreFull: 21 },
      /^Поздравляем! 60 .*ещё 21 балл\.$/,
    ],
    [
      'without further points',
      { percent: 80 },
      { scoreFull: 0, threshold: 60 },
      /Хороший результат/,
    ],
    [
      'with mistakes, after an attempt without',
      { percent: 80 },
      { status: { ...status, percent: 100 } },
      /Хороший результат/,
    ],
    [
      'with a mistake, but without a percentage',
      { percent: null, questionsError: 1 },
      { status: { ...status, percent: 100 } },
      /Хороший результат/,
    ],
    ['for a failed attempt', { status: 'fail' }, {}, /^Тест не пройден 0 .*попробуйте ещё раз/],
    [
      'for the last attempt',
      { status: 'fail' },
      { attemptsTotal: 1, status: { ...status, attempts: 1 } },
      /^Тест не пройден 0 Попытки закончились/,
    ],
    [
      'when no attempt is left for more points',
      { percent: 80 },
      { scoreFull: 21, attemptsTotal: 1, status: { ...status, percent: 80, attempts: 1 } },
      /Хороший результат/,
    ],
    ['during the review', { status: 'review' }, {}, /^Мы проверяем ваши ответы 0 /],
  ])('%s', (_name, sessionFields, testFields, text) => {
    const { title, points, description } = verdictOf(
      { ...result, ...sessionFields },
      record({ status: { ...status, percent: 80 }, ...testFields }),
    )
    expect(`${title} ${points} ${description}`).toMatch(text)
  })
})

test('the pictures of a matching question include their thumbnails', () => {
  const picture = { image: 'c.png', preview: 'd.png' }
  const gallery = [
    { id: 1, image: 'a.png', preview: 'b.png' },
    { id: 2, image: picture },
  ]
  const question = { id: 1, type: 'matching_image', answers: [] }
  const { questions } = readSession({
    id: 1,
    status: 'in_progress',
    questions: [{ ...question, gallery }, question],
    questionsAnswered: 0,
    questionsTotal: 2,
    secondsTotal: 0,
    test: { id: 5 },
  })
  expect(questions[0]!.comparisonList).toEqual([
    { id: 1, image: { image: 'a.png', preview: 'b.png' } },
    { id: 2, image: picture },
  ])
  expect(questions[1]!.comparisonList).toBeNull()
})

describe('an attempt', () => {
  const session = (id: string, questionsAnswered: number, left: Partial<TestSession> = {}) => ({
    session: {
      id,
      status: 'in_progress',
      questions: [1, 2].map((question) => ({ id: question, type: 'open', answers: [] })),
      questionsAnswered,
      questionsTotal: 2,
      secondsTotal: 0,
      test: { id: 5 },
      ...left,
    },
  })
  beforeEach(() => void vi.useFakeTimers())

  test('runs out slightly early the first time, then slightly after the portal', async () => {
    const store = useAttemptsStore()
    const address = { id: 'k7', contextType: 'plan', contextId: '12' }
    let answer = session('1', 0, { secondsLeft: 100 })
    const respond = () => Promise.resolve({ data: answer })
    answerWith({ 'GET /api/v1/test/k7/pass': respond, 'POST /api/v1/test/k7/pass': respond })
    await store.getPassingTestById(address)
    expect(store.running[5]!.endsAt! - Date.now()).toBe(99_000)

    vi.advanceTimersByTime(99_000)
    answer = session('1', 1, { secondsLeft: 1 })
    await store.sendAnswer({ testId: 5, answers: {} })
    expect(store.running[5]!.endsAt! - Date.now()).toBe(2000)

    answer = session('2', 0)
    await store.getPassingTestById(address)
    expect(store.running[5]).toMatchObject({ session: { id: 2 }, endsAt: undefined })
  })

  test('doesn’t end when the phone’s clock is changed', async () => {
    const store = useAttemptsStore()
    let answer = session('1', 0, { secondsLeft: 600 })
    const respond = () => Promise.resolve({ data: answer })
    const requests = answerWith({
      'GET /api/v1/test/5/pass': respond,
      'GET /api/v1/test/5/result/1': respond,
    })
    await store.getPassingTestById({ id: '5' })
    const attempt = store.running[5]!
    answer = session('1', 0, { secondsLeft: 500 })
    vi.setSystemTime(Date.now() + 3_600_000)
    expect(await store.isTimeOver(attempt)).toBe(false)
    expect(attempt.endsAt! - Date.now()).toBe(495_000)

    vi.advanceTimersByTime(495_000)
    expect(await store.isTimeOver(attempt)).toBe(true)
    expect(requests).toHaveLength(2)
  })

  test('uses one attempt when the start is tapped twice and its answer is lost', async () => {
    const store = useAttemptsStore()
    let hasBegun = false
    const requests = answerWith({
      async 'GET /api/v1/test/5/pass'() {
        if (hasBegun) return { data: session('1', 0) }
        hasBegun = true
        throw new RequestError('Network Error')
      },
      'GET /api/v1/test/5': { data: { test: { id: 5, status: { status: 'in_progress' } } } },
    })
    const start = () => store.getPassingTestById({ id: '5' })
    expect(await Promise.all([start(), start()])).toMatchObject([{ id: 1 }, { id: 1 }])
    expect(requests.map(({ url }) => url)).toEqual([
      '/api/v1/test/5/pass',
      '/api/v1/test/5',
      '/api/v1/test/5/pass',
    ])
  })

  test('gives its result, not a new attempt, to a user who returns while the last answer is sent', async () => {
    const store = useAttemptsStore()
    const result = { data: session('1', 2, { status: 'success' }) }
    const requests = answerWith({
      'GET /api/v1/test/5/pass': () => Promise.resolve({ data: session('1', 1) }),
      'POST /api/v1/test/5/pass': () => new Promise((resolve) => setTimeout(resolve, 3000, result)),
    })
    await store.getPassingTestById({ id: '5' })
    void store.sendAnswer({ testId: 5, answers: {} })
    const back = store.getPassingTestById({ id: '5' })
    await vi.advanceTimersByTimeAsync(3000)
    expect(await back).toMatchObject({ id: 1, status: 'success' })
    expect(requests.map(({ method }) => method)).toEqual(['GET', 'POST'])
  })
})
