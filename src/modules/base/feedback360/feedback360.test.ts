import { beforeEach, describe, expect, test, vi } from 'vitest'
import { connectPortalClient } from '@/core/portal/connect'
import { RequestError } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import { replayStoredRequests } from '@/core/offline/replay'
import { waitingPayloads } from '@/core/offline/waiting'
import { useAuthStore } from '@/core/session/auth'
import { provideStores } from '@/core/store/actions'
import { clearPersisted } from '@/core/store/persistence'
import { answerWith } from '@/test-portal'
import { restartApp } from '@/test-setup'
import { deadlineOf, readRows, statusRules } from './assessment'
import { applyChoice } from './evaluators'
import { useFeedback360RateStore } from './rate-store'
import { rateBar, rateRing } from './results'
import { useFeedback360EvaluatingStore } from './store'
import { nextIndex, type AssessmentSurvey, type SurveyAnswerForm } from './survey'

vi.mock('@/core/windows/toast', () => ({ showToast: async () => undefined }))
vi.mock('@/core/router/current', () => ({ currentPage: () => ({ meta: {} }) }))
connectPortalClient()
provideStores({ feedback360Rate: async () => useFeedback360RateStore })

describe('rules', () => {
  test.each([
    ['evaluating', 'in_progress', 'in_progress', 'continue'],
    ['evaluating', 'not_started', 'in_progress', 'not_started'],
    ['evaluating', 'not_started', 'result', 'not_rated'],
    ['evaluating', 'cancelled', 'finish', 'cancelled'],
    ['assessments', 'choose', 'in_progress', 'choose'],
    ['assessments', 'rate_self', 'result', 'result'],
    ['team', 'confirm', 'in_progress', 'confirm-list'],
    ['team', 'confirm', 'finish', 'finish'],
    ['team', 'rated', 'in_progress', 'in_progress'],
  ] as const)(
    'in the list %s a row "%s" of a campaign "%s" is "%s"',
    (list, status, campaign, expected) => {
      const user = { id: 7, name: '' }
      const assessment = { id: 2, title: '', status: campaign }
      const [row] = readRows([{ user, assessment, status }], statusRules[list])
      expect(row).toMatchObject({ id: '2/7', status: expected })
    },
  )

  test('a row without a user is about the user themselves, or is dropped', () => {
    const row = { assessment: { id: 2, title: '' }, status: 'choose' }
    const self = { id: 1, name: '' }
    expect(readRows([row], statusRules.assessments, self)).toMatchObject([{ id: '2/1' }])
    const empty = { ...row, user: [] as never }
    expect(readRows([row, empty], statusRules.evaluating)).toEqual([])
  })

  test.each([
    ['result', 'finish', 30],
    ['finish', 'finish', undefined],
    ['choosing', 'in_progress', 10],
    ['choose', 'in_progress', 30],
    ['confirm-list', 'in_progress', 20],
  ])('the deadline of "%s" in a campaign "%s" is %s', (status, campaign, day) => {
    const days = { finish: 30, selectionDeadline: 10, confirmationDeadline: 20 }
    expect(deadlineOf(status, { id: 1, title: '', status: campaign, ...days })?.day).toBe(day)
  })

  test.each([
    ['the following question, answered or not', [0, 2], 0, 1],
    ['the first unanswered question after the last one', [1, 2, 3], 3, 1],
    ['the only unanswered question', [0], 2, 0],
    ['nowhere from the only unanswered question', [2], 2, -1],
    ['nowhere when all are answered', [], 1, -1],
  ])('"next" leads to %s', (_name, open, active, next) => {
    expect(nextIndex(open, active, 4)).toBe(next)
  })

  test.each([
    [5, 100, 'success', 1],
    [4.5, 88, 'primary', 0.9],
    [3.5, 63, 'orange', 0.7],
    [1.5, 13, 'danger', 0.3],
    [0, 0, 'danger', 0],
  ])('a rate of %s fills %s %% of the bar in %s', (rate, percent, colour, share) => {
    const scale = { scaleQuestionMinValue: 1, scaleQuestionMaxValue: 5 }
    expect(rateBar(rate, scale)).toEqual({ percent, colour: `var(--qv-color-${colour}-500)` })
    expect(rateRing(rate, 5).share).toBeCloseTo(share)
  })

  test('a new choice keeps the order and the evaluators who have answered', () => {
    const [a, b, c, d] = ['a', 'b', 'c', 'd'].map((id) => ({ id, name: id }))
    const done = { ...b!, status: 'completed' }
    const list = applyChoice([a!, done, c!], [d!, c!])
    expect(list.map(({ id }) => id)).toEqual(['b', 'c', 'd'])
  })
})

describe('answers', () => {
  const path = '/api/v1/assessment360/assessment/2/survey/7'
  const ids = { userId: 7, assessmentId: 2 }
  const given = (value: number): SurveyAnswerForm => ({ value, answered: true, dont_know: false })
  const none = { value: null, answered: false, dont_know: false }

  function survey(values: (number | null)[], isDone = false): AssessmentSurvey {
    return {
      form: {
        assessment: { id: 2, title: 'Autumn', status: 'in_progress' },
        user: { id: 7, name: 'Ilya' },
        questions: values.map((value, i) => ({
          id: 11 + i,
          type: 'scale',
          text: '',
          ...(value === null ? none : given(value)),
        })),
        questionIndex: 1,
        submitted: isDone,
        valid: isDone,
        assessmentConfiguration: {
          scaleQuestionMinValue: 1,
          scaleQuestionMaxValue: 5,
          scaleLabels: null,
        },
      },
    }
  }
  const store = () => useFeedback360RateStore()
  const sent = (data: unknown) => Object.fromEntries(data as FormData)
  const waiting = () =>
    waitingPayloads(store().submitKeptAnswers).map((ids) => `${ids.assessmentId}/${ids.userId}`)
  function signIn() {
    usePlatformStore().baseUrl = 'https://portal.example'
    useAuthStore().$patch({ token: 'secret', userId: 1 })
  }
  beforeEach(signIn)

  test('reads "no" and 0 in every form that portals send', async () => {
    const { form } = survey([null, 4])
    const questions = form.questions.map((question, i) => ({
      ...question,
      value: ['', '4'][i],
      answered: ['0', 1][i],
      dont_know: ['0', 0][i],
    }))
    const assessmentConfiguration = { scaleQuestionMaxValue: '5' }
    const sent = {
      form: { ...form, questions, submitted: '0', valid: '0', assessmentConfiguration },
      nextEvaluating: [],
    }
    answerWith({ [`GET ${path}`]: { data: sent } })
    await store().initSurvey(ids)
    expect(store().assessmentConfig).toMatchObject({
      scaleQuestionMinValue: 0,
      scaleQuestionMaxValue: 5,
    })
    expect(store().assessmentUnansweredQuestionIndexes).toEqual([0])
    expect(store().assessmentForm![12]).toEqual(given(4))
    expect([store().survey!.form.submitted, store().nextEvaluating]).toEqual([false, undefined])
  })

  test('a survey answered offline survives a restart and is sent once', async () => {
    useFeedback360EvaluatingStore().cache.items = readRows(
      [{ ...survey([]).form, status: 'not_started' }],
      statusRules.evaluating,
    )
    answerWith({ [`GET ${path}`]: { data: survey([null, null]) } })
    await store().initSurvey(ids)

    answerWith({})
    await store().saveQuestionAndGoToNext({ questionId: 11, form: given(4) })
    expect([waiting(), store().isSubmitQueued('2/7'), store().isAssesmentCompleted]).toEqual([
      ['2/7'],
      false,
      false,
    ])
    await store().saveQuestionAndComplete({ questionId: 12, form: given(5) })
    expect([store().isSubmitQueued('2/7'), store().isAssesmentOfflineSubmit]).toEqual([true, true])

    await replayStoredRequests()
    restartApp()
    signIn()
    const requests = answerWith({ [`POST ${path}`]: { data: survey([4, 5], true) } })
    await replayStoredRequests()
    await replayStoredRequests()
    expect(requests.map(({ data }) => sent(data))).toEqual([
      { 'answers[11][value]': '4', 'answers[12][value]': '5' },
    ])
    expect(waiting()).toEqual([])
    expect(useFeedback360EvaluatingStore().cache.items[0]?.status).toBe('completed')
  })

  test('a survey completed offline is submitted, though a change of language has deleted its copy', async () => {
    answerWith({ [`GET ${path}`]: { data: survey([4, null]) } })
    await store().initSurvey(ids)
    answerWith({})
    await store().saveQuestionAndComplete({ questionId: 12, form: given(5) })
    await replayStoredRequests()
    restartApp()
    signIn()
    clearPersisted((id) => id !== 'feedback360Rate')
    const requests = answerWith({ [`POST ${path}`]: { data: survey([4, 5], true) } })
    await replayStoredRequests()
    expect(requests.map(({ data }) => sent(data))).toEqual([
      { 'answers[11][value]': '4', 'answers[12][value]': '5' },
    ])
  })

  test.each([
    ['status 504', { status: 504 }, []],
    ['a refusal', { status: 422 }, [4]],
  ])('a queued survey keeps all answers after %s', async (_name, answer, left) => {
    answerWith({ [`GET ${path}`]: { data: survey([null, 3]) } })
    await store().initSurvey(ids)
    answerWith({})
    await store().saveQuestionAndComplete({ questionId: 11, form: given(4) })
    await replayStoredRequests()
    answerWith({ [`POST ${path}`]: answer })
    await replayStoredRequests()

    const requests = answerWith({
      [`POST ${path}`]: { data: survey([4, 3], true) },
      [`GET ${path}`]: { data: survey([null, 3]) },
    })
    await replayStoredRequests()
    expect([requests.length, waiting()]).toEqual([1 - left.length, []])
    await store().initSurvey(ids)
    // A refused survey can be submitted again.
    expect(store().isAssesmentCompleted).toBe(false)
    expect(store().assessmentForm?.[11]?.value ?? undefined).toBe(left[0])
  })

  test('a refused answer is kept and sent with the next one', async () => {
    answerWith({
      [`GET ${path}`]: { data: survey([null, null, null]) },
      [`POST ${path}`]: { status: 403 },
    })
    await store().initSurvey(ids)
    await expect(
      store().saveQuestionAndGoToNext({ questionId: 11, form: given(4) }),
    ).rejects.toThrow()
    const requests = answerWith({
      [`GET ${path}`]: { data: survey([null, null, null]) },
      [`POST ${path}`]: { data: survey([4, 2, null]) },
    })
    await store().initSurvey(ids)
    await store().saveQuestionAndGoToNext({ questionId: 12, form: given(2) })
    expect(sent(requests[1]!.data)).toMatchObject({
      'answers[11][value]': '4',
      'answers[12][value]': '2',
    })
  })

  test('keeps the last twenty unfinished surveys on the phone', async () => {
    for (let userId = 1; userId <= 25; userId++) {
      const { form } = survey([null], userId === 24)
      const answer = { data: { form: { ...form, user: { id: userId, name: '' } } } }
      answerWith({ [`GET /api/v1/assessment360/assessment/2/survey/${userId}`]: answer })
      await store().initSurvey({ userId, assessmentId: 2 })
    }
    const { surveys, assessmentsForms } = store().cache
    const kept = [...Array(18).keys()].map((i) => `2/${i + 6}`)
    expect(Object.keys(surveys)).toEqual(['2/5', ...kept, '2/25'])
    expect(Object.keys(assessmentsForms)).toHaveLength(20)
  })

  test('a late failure queues its own survey, not the one opened since', async () => {
    const other = '/api/v1/assessment360/assessment/2/survey/8'
    let fail = () => {}
    answerWith({
      [`GET ${path}`]: { data: survey([null]) },
      [`GET ${other}`]: { data: survey([3, null]) },
      [`POST ${path}`]: () =>
        new Promise((_resolve, reject) => {
          fail = () => reject(new RequestError('lost'))
        }),
    })
    await store().initSurvey(ids)
    const sending = store().saveQuestionAndComplete({ questionId: 11, form: given(2) })
    await store().initSurvey({ userId: 8, assessmentId: 2 })
    expect(store().isCompleteSurveySubmitting).toBe(false)
    await vi.waitFor(() => {
      fail()
      expect(waiting()).toEqual(['2/7'])
    })
    await sending
    expect([waiting(), store().isAssesmentCompleted]).toEqual([['2/7'], false])
    expect(store().cache.assessmentsForms['2/7']?.[11]?.value).toBe(2)
  })

  test('answers given during a request are sent together, only the last of each question', async () => {
    let arrive = () => {}
    const requests = answerWith({
      [`GET ${path}`]: { data: survey([null, null, null]) },
      [`POST ${path}`]: () =>
        new Promise((resolve) => {
          arrive = () => resolve({ data: survey([null, null, null]) })
        }),
    })
    await store().initSurvey(ids)
    const first = store().saveQuestionAndGoToNext({ questionId: 11, form: given(1) })
    await vi.waitFor(() => expect(requests).toHaveLength(2))
    const second = store().saveQuestionAndGoToNext({ questionId: 12, form: given(2) })
    store().setQuestionIndex(0)
    const third = store().saveQuestionAndGoToNext({ questionId: 11, form: given(5) })
    arrive()
    await first
    await vi.waitFor(() => expect(requests).toHaveLength(3))
    arrive()
    await Promise.all([second, third])
    expect(requests.slice(1).map(({ data }) => sent(data))).toEqual([
      { 'answers[11][value]': '1' },
      { 'answers[11][value]': '5', 'answers[12][value]': '2' },
    ])
  })

  test('an answer survives when the app ends during its request', async () => {
    const other = '/api/v1/assessment360/assessment/2/survey/9'
    const requests = answerWith({
      [`GET ${other}`]: { data: survey([null, null]) },
      [`POST ${other}`]: () => new Promise(() => {}),
    })
    await store().initSurvey({ userId: 9, assessmentId: 2 })
    void store().saveQuestionAndGoToNext({ questionId: 11, form: given(4) })
    await vi.waitFor(() => expect(requests).toHaveLength(2))
    restartApp()
    signIn()
    await store().initSurvey({ userId: 9, assessmentId: 2 })
    expect(store().assessmentForm?.[11]?.value).toBe(4)
  })
})
