import { mount } from '@vue/test-utils'
import { effectScope, ref } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '@/core/failure'
import { replayStoredRequests } from '@/core/offline/replay'
import { sendQuery } from '@/core/offline/send-query'
import { waitingPayloads } from '@/core/offline/waiting'
import { toFormData } from '@/core/portal/form'
import { RequestError } from '@/core/portal/http'
import { useAuthStore } from '@/core/session/auth'
import { provideStores } from '@/core/store/actions'
import { language } from '@/core/texts'
import { dayjs } from '@/core/texts/dayjs'
import { toasts } from '@/core/windows/toast'
import { answerWith } from '@/test-portal'
import QvProgressRange from '@/ui/inputs/scales/QvProgressRange.vue'
import { readDeadline } from '../deadline'
import { formOf, isComplete, planData } from '../editor/form'
import ActionProgress from './ActionProgress.vue'
import { readPlan, type DevelopmentPlan } from './plan'
import { deadlineState, planSteps } from './rights'
import { usePlansPlansStore } from './store'
import { useProgressDraft } from './use-progress-draft'

beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 2, 10, 15) })
})
afterEach(() => {
  vi.useRealTimers()
  language.value = 'ru'
})

const goal = (title: string, competence?: number) => ({
  id: title,
  title,
  competence: competence ? { id: competence, name: 'Наставничество' } : null,
  progress: 0,
  comments: [],
  developmentPlanBlocks: [
    {
      id: 1,
      title: 'Обучение',
      progress: 0,
      developmentPlanActions: [{ id: 2, title: 'Курс', progress: 40 }],
    },
  ],
})

const plan = readPlan({
  id: 7,
  userId: 5,
  title: 'План',
  status: 'in_development',
  deadlineAt: 1_810_000_000,
  developmentPlanGoals: [goal('Первая', 401), goal('Вторая'), goal('Третья')],
})

const sent = { sentForApproveAt: '1', isBlockedByApprove: true }
test.each<[string, Partial<DevelopmentPlan>, string | number, string[]]>([
  ['the owner sends a fresh plan', {}, '5', ['edit', 'confirmation']],
  ['the owner waits for approval', sent, 5, []],
  ['the owner edits a sent plan that isn’t blocked', { sentForApproveAt: '1' }, 5, ['edit']],
  ['a manager edits a fresh plan', {}, 1, ['edit']],
  ['a manager approves', sent, 1, ['edit', 'approve']],
  ['a manager completes', { ...sent, approvedAt: '2' }, 1, ['edit', 'complete']],
])('%s', (_, state, viewer, steps) => {
  expect(planSteps({ ...plan, ...state }, viewer)).toEqual(steps)
})

test.each([
  [dayjs(new Date(2027, 2, 8, 23)), 'expired'],
  [dayjs(new Date(2027, 2, 9)), 'expired'],
  [dayjs(new Date(2027, 2, 9, 12)), 'near'],
  [dayjs(new Date(2027, 2, 17, 23)), 'near'],
  [dayjs(new Date(2027, 2, 18)), 'far'],
])('a deadline of %s is %s', (deadline, state) => {
  expect(deadlineState(deadline)).toBe(state)
})

test('reads a deadline from seconds, as number or text, or from a date', () => {
  const day = (value?: string | number | null) => readDeadline(value)?.format('YYYY-MM-DD')
  expect([1_810_000_000, '1810000000', '2027-05-11', null].map(day)).toEqual([
    '2027-05-11',
    '2027-05-11',
    '2027-05-11',
    undefined,
  ])
})

test('removed parts keep their positions, and an unchanged deadline is sent as it came', () => {
  const form = formOf(plan)
  form.goals[1]!.isRemoved = true
  form.goals[2]!.blocks[0]!.actions.unshift({ title: 'Лишнее', isRemoved: true })
  expect(isComplete(form)).toBe(true)
  const goals = 'developmentPlanGoals'
  const [blocks, actions] = ['[developmentPlanBlocks][0]', '[developmentPlanActions]']
  expect(Object.fromEntries(toFormData(planData(form, plan)))).toEqual({
    id: '7',
    title: 'План',
    deadlineAt: '1810000000',
    [`${goals}[0][title]`]: 'Первая',
    [`${goals}[0][competence]`]: '401',
    [`${goals}[0]${blocks}[title]`]: 'Обучение',
    [`${goals}[0]${blocks}${actions}[0][title]`]: 'Курс',
    [`${goals}[2][title]`]: 'Третья',
    [`${goals}[2]${blocks}[title]`]: 'Обучение',
    [`${goals}[2]${blocks}${actions}[1][title]`]: 'Курс',
  })

  form.deadline = '2027-12-03'
  expect(planData(form, plan).deadlineAt).toBe('03.12.2027')
  language.value = 'en'
  expect(planData(form, plan).deadlineAt).toBe('12.03.2027')

  form.goals[0]!.blocks[0]!.actions[0]!.isRemoved = true
  expect(isComplete(form)).toBe(false)
})

test('sends only the last of several quick changes and reverts a refused one', async () => {
  const saved = ref(40)
  const sent: number[] = []
  const scope = effectScope()
  const { value, set } = scope.run(() =>
    useProgressDraft(
      () => saved.value,
      async (value) => {
        sent.push(value)
        if (value > 80) throw new Failure('403')
        saved.value = value
      },
    ),
  )!
  set(50)
  set(70)
  await vi.advanceTimersByTimeAsync(600)
  expect([value.value, sent]).toEqual([70, [70]])
  set(90)
  expect(value.value).toBe(90)
  await vi.advanceTimersByTimeAsync(600)
  expect([value.value, toasts.length]).toEqual([70, 1])

  set(75)
  scope.stop()
  await vi.advanceTimersByTimeAsync(0)
  expect(sent).toEqual([70, 90, 75])
})

test('sends changes of a plan one by one, and ignores a list requested before them', async () => {
  const answer: Record<string, () => void> = {}
  const later = (name: string, progress: number) => () =>
    new Promise<object>((resolve) => {
      const item = { ...plan, developmentPlanGoals: [{ ...goal('Первая'), progress }] }
      answer[name] = () => resolve({ data: { result: true, item, items: [item] } })
    })
  answerWith({
    'GET /api/v1/development_plan': later('list', 0),
    'POST /api/v1/development_plan/action/2/updateProgress': later('first', 40),
    'POST /api/v1/development_plan/action/3/updateProgress': later('second', 70),
  })
  const store = usePlansPlansStore()
  const read = store.getUserPlans({ type: 'active' })
  const first = store.updateUserPlan({ id: 2, value: 80 })
  const second = store.updateUserPlan({ id: 3, value: 60 })
  await vi.waitFor(() => expect(Object.keys(answer)).toEqual(['list', 'first']))
  answer.first!()
  await first
  await vi.waitFor(() => answer.second!())
  await second
  answer.list!()
  await read
  expect(store.plans({ type: 'active' })?.[0]?.developmentPlanGoals[0]?.progress).toBe(70)
})

test('progress that got no answer isn’t sent again after a newer one', async () => {
  provideStores({ plansPlans: async () => usePlansPlansStore })
  useAuthStore().$patch({ token: 'a', userId: 1 })
  let lose = () => {}
  const lost = new Promise<void>((resolve) => (lose = resolve))
  const sent: string[] = []
  answerWith({
    'POST /api/v1/development_plan/action/2/updateProgress': async ({ data }) => {
      sent.push(data.get('progress'))
      if (sent.length === 1) await lost.then(() => Promise.reject(new RequestError('No answer')))
      return {}
    },
    'GET /api/v1/development_plan': { data: { items: [] } },
  })
  const props = { action: { id: 2, title: 'Курс', progress: 40 }, number: 1, disabled: false }
  const range = mount(ActionProgress, { props }).getComponent(QvProgressRange)
  for (const value of [60, 90]) {
    range.vm.$emit('change', value)
    await vi.advanceTimersByTimeAsync(600)
  }
  lose()
  await vi.advanceTimersByTimeAsync(0)
  await replayStoredRequests()
  expect(sent).toEqual(['60', '60', '90'])
})

test.each([
  ['accepts', { status: 200 }],
  ['refuses', { status: 403 }],
])('waiting progress is sent before the plan is completed: the portal %s it', async (_, answer) => {
  provideStores({ plansPlans: async () => usePlansPlansStore })
  useAuthStore().$patch({ token: 'a', userId: 1 })
  const store = usePlansPlansStore()
  answerWith({})
  const change = { id: 2, value: 90, userId: '7' }
  await sendQuery('post', store.updateUserPlan, change, { isDurable: true }).catch(() => {})
  await replayStoredRequests()
  const requests = answerWith({
    'POST /api/v1/development_plan/action/2/updateProgress': answer,
    'POST /api/v1/development_plan/5/complete': { data: { result: true } },
    'GET /api/v1/development_plan': { data: { items: [] } },
  })
  const result = { planId: 5, userId: '7', resultComment: 'Готово' }
  await sendQuery('post', store.completeUserPlan, result)
  expect(waitingPayloads(store.updateUserPlan)).toEqual([])
  const writes = requests.filter(({ method }) => method === 'POST')
  expect(writes.map(({ url }) => url.split('/').at(-1))).toEqual(['updateProgress', 'complete'])
})

test('a plan isn’t completed while its progress gets no answer', async () => {
  provideStores({ plansPlans: async () => usePlansPlansStore })
  useAuthStore().$patch({ token: 'a', userId: 1 })
  const store = usePlansPlansStore()
  const requests = answerWith({ 'POST /api/v1/development_plan/5/complete': { status: 200 } })
  const change = { id: 2, value: 90, userId: '7' }
  await sendQuery('post', store.updateUserPlan, change, { isDurable: true }).catch(() => {})
  const result = { planId: 5, userId: '7', resultComment: 'Готово' }
  await expect(sendQuery('post', store.completeUserPlan, result)).rejects.toThrow()
  expect(requests.some(({ url }) => url.endsWith('complete'))).toBe(false)
})
