import { flushPromises, mount } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { answerWith } from '@/test-portal'
import JoinMeeting from './components/JoinMeeting.vue'
import QvEventRegisterButton from './components/QvEventRegisterButton.vue'
import { canJoin, events, showsStatus, canJoinLater, type EventMeeting } from './event'
import { useEventsStore } from './store'

const now = new Date('2026-03-05T12:00:00Z').getTime()
const minutes = (from: number) => String(now / 1000 + from * 60)

beforeEach(() => vi.useFakeTimers({ now }))
afterEach(() => vi.useRealTimers())

const open: EventMeeting = { available: true }
const closed: EventMeeting = { available: false }
type Shown = 'status' | 'join' | 'notice'

test.each<[status: string, meeting: EventMeeting | null, start: number, shown: Shown[]]>([
  ['registration_accepted', null, 30, ['status']],
  ['registration_accepted', null, -30, []],
  ['registration_accepted', open, -30, ['join']],
  ['registration_accepted', open, -90, []],
  ['registration_accepted', closed, 30, ['status', 'notice']],
  ['registration_opened', open, 5, ['status']],
  ['registration_created', open, 5, []],
  ['registration_finished', open, -30, ['status']],
  ['none', open, 5, ['join']],
  ['none', closed, -90, ['status']],
  ['registration_created', {}, 30, []],
])('%s with the meeting %j at %i minutes shows %j', (status, meeting, start, shown) => {
  const event = {
    status: { status },
    meeting,
    startDate: minutes(start),
    finishDate: minutes(start + 60),
  }
  const parts = { status: showsStatus(event), join: canJoin(event), notice: canJoinLater(event) }
  expect(Object.entries(parts).flatMap(([name, isShown]) => (isShown ? name : []))).toEqual(shown)
})

test('the button to join a meeting appears and disappears in time; in a quest it stays', async () => {
  const startDate = minutes(12 * 60 + 1)
  const meeting = mount(JoinMeeting, { props: { startDate, finishDate: minutes(13 * 60 + 1) } })
  const questMeeting = mount(JoinMeeting, { props: { startDate } })
  const state = () =>
    [meeting, questMeeting].map((wrapper) =>
      wrapper.find('button').exists() ? 'button' : wrapper.find('p').exists() ? 'notice' : '',
    )
  const states = [state()]
  for (const passed of [2, 12 * 60 - 12, 2, 68, 2]) {
    vi.setSystemTime(Date.now() + passed * 60_000)
    document.dispatchEvent(new Event('visibilitychange'))
    await nextTick()
    states.push(state())
  }
  expect(states).toEqual([
    ['', ''],
    ['notice', 'notice'],
    ['notice', 'notice'],
    ['button', 'button'],
    ['button', 'button'],
    ['', 'button'],
  ])
})

test('a late answer doesn’t revert a registration', async () => {
  usePlatformStore().baseUrl = 'https://portal.example'
  connectPortalClient()
  const answer = (status: string) => ({ data: { event: { id: 7, status: { status } } } })
  let answerLate = (_status: string) => {}
  answerWith({
    'GET /api/v1/event/7': () =>
      new Promise((resolve) => (answerLate = (status) => resolve(answer(status)))),
    'POST /api/v1/event/7/signUp': answer('registration_accepted'),
  })
  events.put({ id: 7, status: { status: 'registration_opened' } })
  const page = useEventsStore().getEventById(7)
  const button = mount(QvEventRegisterButton, { props: { article: events.get(7)! } })
  await button.get('button').trigger('click')
  await flushPromises()
  answerLate('registration_opened')
  await flushPromises()
  expect(events.get(7)).toMatchObject({ status: { status: 'registration_accepted' } })
  answerLate('registration_accepted')
  await page
  expect(events.get(7)).toMatchObject({
    isFullRecord: true,
    status: { status: 'registration_accepted' },
  })
})

test('an unanswered registration has failed if the event is full and the user isn’t registered', async () => {
  const full = { id: 7, status: { status: 'registration_full' } }
  answerWith({
    'POST /api/v1/event/7/signUp': { status: 503 },
    'GET /api/v1/event/7': { data: { event: full } },
  })
  await expect(useEventsStore().registerOnEvent({ id: 7, direction: 'Up' })).rejects.toThrow()
})
