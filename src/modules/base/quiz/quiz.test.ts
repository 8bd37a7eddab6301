import { beforeEach, expect, test } from 'vitest'
import { answerWith } from '@/test-portal'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { putQuizzes, quizzes, readPassing } from './quiz'
import { useQuizStore } from './store'

connectPortalClient()
beforeEach(() => usePlatformStore().$patch({ baseUrl: 'https://portal.example' }))

test.each([
  ['standard', [7, 9], 'answerStandard', { 'value[0]': '7', 'value[1]': '9' }],
  ['standard', [], 'answerStandard', {}],
  ['open', 'Чай', 'answerOpen', { value: 'Чай' }],
  ['open', '', 'answerOpen', {}],
  ['evaluation', 0, 'answerEvaluation', { value: '0' }],
  ['evaluation', null, 'answerEvaluation', {}],
  ['image', [7, 9], 'answer', { value: '7' }],
])('sends an answer of the type %s, %j, to its own address', async (kind, value, path, form) => {
  const address = `/api/v1/quiz/${path}/215/5`
  const requests = answerWith({ [`POST ${address}`]: { data: { isCompleted: false } } })
  await useQuizStore().setAnswerQuizQuestion({ quizId: 215, question: { id: 5, kind }, value })
  expect(Object.fromEntries(requests[0]!.data)).toEqual(form)
})

test.each([
  [30, 12, true],
  [24, 12, false],
  [40, 36, true],
])(
  'after page 2 of %i surveys, %i already loaded, there are more: %s',
  async (total, loaded, hasMore) => {
    const ids = Array.from({ length: loaded + 12 }, (_, id) => id)
    const items = ids.slice(12, 24).map((id) => ({ id }))
    const pagination = { currentPage: 2, totalRecords: total }
    answerWith({ 'GET /api/v1/quiz': { data: { items, pagination } } })
    const store = useQuizStore()
    store.categories[0]!.list.items = ids.slice(0, loaded)
    const page = await store.getQuizList({ category: 'not_passed', page: 2 })
    expect(page.hasMore).toBe(hasMore)
  },
)

test('given answers are found among the options, whether their ids are numbers or text', () => {
  const progress = (answerOptions: object, values: (string | null)[]) => ({
    originalQuestion: { answerOptions: answerOptions as [] },
    answers: values.map((value) => ({ value })),
  })
  const questionProgresses = [
    progress({ 3: { id: 3, text: 'Да' } }, ['3']),
    progress([], ['Чай']),
    progress([], [null]),
    { originalQuestion: null, answers: [{ value: 'Кофе' }] },
  ]
  putQuizzes([{ id: 1, isCompleted: true, quizProgress: { questionProgresses } }])
  const given = quizzes.get(1)!.answered.map(({ answers }) => answers.map(({ text }) => text))
  expect(given).toEqual([['Да'], ['Чай'], [], ['Кофе']])
})

test('a question of an unknown type is answered with a text', () => {
  const question = { id: 1, type: 'standard', answerType: 'hologram' }
  const step = { questionNumber: 1, questionsTotal: 1, isCompleted: false, question }
  expect(readPassing(step).question).toMatchObject({ type: 'open', kind: 'standard' })
})

test('a late answer to the start doesn’t overwrite a newer one', async () => {
  const step = (questionNumber: number) => ({
    questionNumber,
    questionsTotal: 3,
    isCompleted: false,
    question: { id: questionNumber, type: 'open' },
  })
  let start = () => Promise.resolve({ data: step(1) })
  answerWith({
    'POST /api/v1/quiz/start/7': () => start(),
    'POST /api/v1/quiz/answerOpen/7/1': { data: step(2) },
  })
  const store = useQuizStore()
  await store.setStartQuiz(7)
  let answerLate = () => {}
  start = () => new Promise((resolve) => (answerLate = () => resolve({ data: step(1) })))
  const again = store.setStartQuiz(7)
  await store.setAnswerQuizQuestion({ quizId: 7, question: { id: 1, kind: 'open' }, value: 'Да' })
  answerLate()
  await again
  expect(store.passing[7]!.questionNumber).toBe(2)
})
