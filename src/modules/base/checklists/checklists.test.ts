import { effectScope } from 'vue'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { useNetworkStore } from '@/core/offline/network'
import { replayStoredRequests } from '@/core/offline/replay'
import { waitingPayloads } from '@/core/offline/waiting'
import { useAuthStore } from '@/core/session/auth'
import { provideStores } from '@/core/store/actions'
import { answerWith } from '@/test-portal'
import { restartApp } from '@/test-setup'
import { answerFile } from './answer-files'
import { checklistScoreColor } from './checklist'
import { useChecklistsStore } from './store'
import { useAnswers } from './use-answers'

provideStores({ checklists: async () => useChecklistsStore })

vi.mock('@/core/windows/toast', () => ({ showToast: async () => undefined }))
vi.mock('@/core/router/current', () => ({ currentPage: () => ({ meta: {} }) }))

test.each([
  [0, 4, 'gray'],
  [249, 1000, 'red'],
  [1, 4, 'orange'],
  [2, 4, 'primary'],
  [3, 4, 'success'],
  [0, 0, 'success'],
])('%s of %s points are %s', (value, total, color) => {
  expect(checklistScoreColor({ value, total })).toBe(`var(--qv-color-${color}-500)`)
})

test('two checklists opened quickly keep their own content, in any order of answers', async () => {
  restartApp()
  const answers: (() => void)[] = []
  const exam = (id: number) => () =>
    new Promise<object>((resolve) => answers.push(() => resolve({ data: { data: { id } } })))
  answerWith({
    'GET /api/v1/checklist/user/3/exam/5': exam(5),
    'GET /api/v1/checklist/user/3/exam/6': exam(6),
  })
  const store = useChecklistsStore()
  const views = [5, 6].map((examId) => store.getChecklistView({ userId: 3, examId }))
  await vi.waitFor(() => expect(answers).toHaveLength(2))
  answers[1]!()
  await views[1]
  answers[0]!()
  await views[0]
  expect([5, 6].map((id) => store.exams[id]?.id)).toEqual([5, 6])
})

test('reads missing points as 0 and a numeric answer as text', async () => {
  restartApp()
  const blocks = [{ id: 1, title: 'Касса', maxPoints: null, questions: [{ id: 2, value: 1250 }] }]
  answerWith({ 'GET /api/v1/checklist/user/3/exam/5': { data: { data: { id: 5, blocks } } } })
  const store = useChecklistsStore()
  await store.getChecklistView({ userId: 3, examId: 5 })
  const block = { points: 0, maxPoints: 0, questions: [{ points: 0, maxPoint: 0, value: '1250' }] }
  expect(store.exams[5]?.blocks).toMatchObject([block])
})

describe('answers', () => {
  const settle = () => new Promise((resolve) => setTimeout(resolve))
  /** Requests to the portal; the test answers each by `answer()`. */
  const sent: { body: unknown; answer: (status?: number) => Promise<unknown> }[] = []

  function form() {
    const scope = effectScope()
    return { ...scope.run(() => useAnswers({ examId: 5, userId: 3 }))!, leave: () => scope.stop() }
  }

  beforeEach(async () => {
    await Promise.all(sent.map(({ answer }) => answer()))
    restartApp()
    useAuthStore().$patch({ token: 'secret', userId: 1 })
    // The code that sends the queue loads with the first request.
    await import('@/core/offline/round')
    sent.length = 0
    answerWith({
      'POST /api/v1/checklist/user/3/exam/5/submit': ({ data }) =>
        new Promise((resolve) =>
          sent.push({
            body: JSON.parse(data),
            answer: (status = 200) => (resolve({ status }), settle()),
          }),
        ),
    })
  })
  const draft = (data: object) => ({ submitType: 'draft', data })

  test('drafts are sent one by one, each with all changes', async () => {
    const { change, mark, type, flush, state } = form()
    change(1, { value: 11 })
    await settle()
    change(1, { value: null })
    type(2, { value: 'Хор' })
    type(2, { value: 'Хорошо' })
    type(2, { comment: '' })
    mark(1, true, { value: 12 })
    flush()
    await settle()
    expect(sent.map(({ body }) => body)).toEqual([draft({ 1: { value: 11 } })])
    await sent[0]!.answer()
    const all = draft({ 1: { no_data: true }, 2: { value: 'Хорошо', comment: '' } })
    expect(sent.slice(1).map(({ body }) => body)).toEqual([all])
    expect(state.value).toBe('saving')
    await sent[1]!.answer()
    expect([sent.length, state.value]).toEqual([2, 'saved'])
    mark(1, false)
    await settle()
    expect(sent[2]!.body).toMatchObject({ data: { 1: { no_data: false, value: 12 } } })
  })

  test('`settle` sends failed answers again and throws if that fails; nothing follows a publication', async () => {
    const { change, settle: saved, finish, state, leave } = form()
    change(1, { value: 11 })
    await settle()
    const refused = expect(saved()).rejects.toThrow('503')
    await sent[0]!.answer(503)
    await sent[1]!.answer(503)
    await refused
    expect(state.value).toBe('not-saved')

    const second = saved()
    await settle()
    await sent[2]!.answer()
    await second
    const published = finish('complete')
    change(1, { value: 12 })
    await settle()
    await sent[3]!.answer()
    await published
    leave()
    await settle()
    expect(sent.slice(3).map(({ body }) => body)).toEqual([{ submitType: 'complete' }])
  })

  test('offline a checklist can be left as a draft if its answers are saved', async () => {
    const { change, saveDraft, state } = form()
    change(1, { value: 11 })
    await vi.waitFor(() => sent[0]!.answer())
    useNetworkStore().setStatus(false)
    await saveDraft()
    change(1, { value: 12 })
    await expect(saveDraft()).rejects.toThrow()
    expect(state.value).toBe('not-saved')
  })

  test('an answer given just before clearing isn’t sent after it', async () => {
    useAuthStore().$patch({ token: 'secret', userId: 1 })
    const { change, finish } = form()
    change(1, { value: 11 })
    const cleared = finish('clear')
    await vi.waitFor(() => expect(sent).toHaveLength(1))
    const replayed = replayStoredRequests()
    await sent[0]!.answer()
    await Promise.all([cleared, replayed])
    expect(sent.map(({ body }) => body)).toEqual([{ submitType: 'clear' }])
  })

  test('nothing of a form that was left is sent after the checklist was cleared', async () => {
    const { change, settle: saved, leave } = form()
    change(1, { value: 11 })
    await vi.waitFor(() => expect(sent).toHaveLength(1))
    // It isn't published without its answers.
    const published = expect(saved()).rejects.toThrow('504')
    leave()
    const { finish, leave: leaveAgain } = form()
    const cleared = finish('clear')
    await sent[0]!.answer(504)
    await sent[1]!.answer(504)
    await published
    await sent[2]!.answer()
    await cleared
    leaveAgain()
    await replayStoredRequests()
    const last = draft({ 1: { value: 11 } })
    expect(sent.map(({ body }) => body)).toEqual([last, last, { submitType: 'clear' }])
  })

  test('answers given offline survive a restart and a 504', async () => {
    useAuthStore().$patch({ token: 'secret', userId: 1 })
    const network = useNetworkStore()
    network.setStatus(false)
    const { change, state } = form()
    change(1, { value: 11 })
    change(2, { comment: 'Темно' })
    await settle()
    expect(state.value).toBe('not-saved')
    const waiting = () => waitingPayloads(useChecklistsStore().submitKeptAnswers)
    expect(waiting()).toHaveLength(1)
    dispatchEvent(new Event('pagehide'))

    restartApp()
    useAuthStore().$patch({ token: 'secret', userId: 1 })
    useNetworkStore().setStatus(true)
    for (const status of [504, 200]) {
      const replay = replayStoredRequests()
      await vi.waitFor(() => sent.pop()!.answer(status))
      await replay
    }
    expect(waiting()).toEqual([])
    expect(form().answers).toEqual({})
  })

  test('a text is in the queue while it is typed, as the app may end', async () => {
    const { type, leave } = form()
    const waiting = () => waitingPayloads(useChecklistsStore().submitKeptAnswers)
    type(2, { value: 'Хор' })
    expect(waiting()).toEqual([{ examId: 5, userId: 3 }])
    // The queue may send it before the user has finished.
    const replay = replayStoredRequests()
    await vi.waitFor(() => sent[0]!.answer())
    await replay
    type(2, { value: 'Хорошо' })
    expect(waiting()).toHaveLength(1)
    leave()
  })

  test('a file that was removed offline stays removed after leaving, and can be replaced', async () => {
    useAuthStore().$patch({ token: 'secret', userId: 1 })
    const [old, chosen] = [1, 2].map((id) => ({ id, name: `${id}.pdf`, size: 1, link: '' }))
    const blocks = [{ id: 1, questions: [{ id: 3, type: 'file', files: [old] }] }]
    const exam = { id: 5, user: { name: 'Айгуль' }, blocks }
    answerWith({ 'GET /api/v1/checklist/user/3/exam/5': { data: { data: exam } } })
    await useChecklistsStore().getChecklistView({ examId: 5, userId: 3 })
    useNetworkStore().setStatus(false)
    const { leave } = form()
    const { files } = answerFile({ examId: 5, userId: 3 }, 3)
    expect(files.value).toEqual([old])
    files.value = []
    leave()
    expect(files.value).toEqual([])
    files.value = [chosen!]
    expect(files.value).toEqual([chosen])
  })

  test('a photo uploaded while a closed form is being saved is sent with the answers', async () => {
    useAuthStore().$patch({ token: 'secret', userId: 1 })
    const { change, leave } = form()
    change(1, { value: 11 })
    await settle()
    leave()
    const photo = { id: 7, name: 'Зона.jpg', size: 1, link: '' }
    answerFile({ examId: 5, userId: 3 }, 2).files.value = [photo]
    await settle()
    await sent[0]!.answer()
    // The photo's request fails: it waits in the queue and is sent with all answers.
    await sent[1]!.answer(503)
    const replay = replayStoredRequests()
    await vi.waitFor(() => expect(sent).toHaveLength(3))
    expect(sent[2]!.body).toEqual(draft({ 1: { value: 11 }, 2: { value: 7 } }))
    await sent[2]!.answer()
    await replay
  })
})
