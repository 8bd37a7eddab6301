import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { defineAppModule } from '@/core/modules/module'
import { setAppModules } from '@/core/modules/registry'
import { OfflineError } from '@/core/offline/offline-error'
import type { PushListeners } from '@/core/phone/push'
import { usePlatformStore } from '@/core/portal/platform'
import { setCurrentRouter } from '@/core/router/current'
import { trackNavigationState, useNavigationState } from '@/core/router/navigation-state'
import { remountForNewRecord } from '@/core/router/page-params'
import { useSettingsStore } from '@/core/router/settings'
import { useAuthStore } from '@/core/session/auth'
import { startFirstBootLoads, useFirstbootStore } from '@/core/session/session-start'
import { opensPage } from './actions'
import { registerPushListeners } from './listen'
import { usePushStore } from './push'

const phone = vi.hoisted(() => ({
  listeners: {} as PushListeners,
  browser: vi.fn(),
  notice: vi.fn(async () => {}),
}))
vi.mock('@/core/phone/push', () => ({
  canReceivePushes: () => true,
  forgetPushes: async () => {},
  listenToPushes: async (listeners: PushListeners) => void (phone.listeners = listeners),
}))
vi.mock('@/core/phone/browser', () => ({
  openInAppBrowser: phone.browser,
  openOutside: phone.browser,
  closeInAppBrowser: () => {},
}))
vi.mock('@/core/windows/alert', () => ({ showNotice: phone.notice }))
vi.mock('@/core/windows/close', () => ({ closeWindows: () => {} }))

const lessons = defineAppModule({
  name: 'lessons',
  access: true,
  interceptor: [
    { title: 'Урок', example: '/study/5', regex: /^\/study\/(\d+)$/, path: '/lesson/$1' },
  ],
  itemPages: {
    lesson: '/lesson/:id',
    news: '/news/:id',
    task: '/task/:id',
    'community/communityContent': '/community/:id/record/:recordId',
  },
  inapi: [
    { event: 'lessons/published', action: opensPage('/lesson/:id') },
    {
      event: 'lessons/broken',
      action: () => {
        throw new Error('Broken')
      },
    },
  ],
})

const router = createRouter({
  history: createMemoryHistory(),
  routes: [{ path: '/:path(.*)', component: {} }],
})
trackNavigationState(router)

beforeEach(async () => {
  setAppModules([lessons])
  setCurrentRouter(router)
  usePlatformStore().$patch({ name: 'bereg.ru', baseUrl: 'https://bereg.ru' })
  useAuthStore().$patch({ token: 'abc' })
  phone.browser.mockClear()
  await router.push('/start')
  await registerPushListeners()
})

async function tap(data: Record<string, unknown>) {
  phone.listeners.tapped(data)
  await flushPromises()
  return phone.browser.mock.lastCall?.[0] ?? router.currentRoute.value.fullPath
}

const mention = (data: unknown) => ({ event: 'user/mention', data: JSON.stringify(data) })
const signedIn = (address: string) =>
  `https://bereg.ru/enter?token=abc&returnUrl=${encodeURIComponent(address)}`

test.each([
  ['it has a link and an event', { url: '/study/7', event: 'push/manual' }, '/lesson/7'],
  [
    'its link is null',
    { url: null, event: 'lessons/published', data: '{"id":5,"url":null}' },
    '/lesson/5',
  ],
  [
    'a value that the page needs is missing',
    { event: 'lessons/published', data: 'null' },
    '/start',
  ],
  ['the event is unknown', { event: 'toString' }, '/start'],
  ['it is empty', {}, '/start'],
  ['the data is no JSON', { event: 'lessons/published', data: '{id' }, '/'],
  ['the module fails', { event: 'lessons/broken' }, '/'],
  ['it was sent by hand without a link', { event: 'push/manual' }, '/'],
  [
    'it was sent by hand with a link',
    { event: 'push/manual', data: '{"url":"https://vk.com/a"}' },
    'https://vk.com/a',
  ],
  ['it is a mention in a post', mention({ entity: { type: 'news/news', id: 3 } }), '/news/3'],
  [
    'it is a mention in a community',
    mention({ entity: { type: 'community/communityContent', id: 3, recordId: 8 } }),
    '/community/3/record/8',
  ],
  [
    'it is a mention in a comment that only the portal shows',
    mention({
      entity: { type: 'task/task', id: 3 },
      commentId: 12,
      url: 'https://bereg.ru/task/3',
    }),
    signedIn('https://bereg.ru/task/3'),
  ],
  [
    'it is a mention on a page that only the portal has',
    mention({ entity: { type: 'wiki/page', id: 3 }, url: 'https://bereg.ru/wiki/3' }),
    signedIn('https://bereg.ru/wiki/3'),
  ],
  [
    'it is a mention on another host, which gets no token',
    mention({ entity: { type: 'wiki/page', id: 3 }, url: 'https://wiki.ru/3' }),
    'https://wiki.ru/3',
  ],
])('a tap when %s', async (_, data, expected) => {
  expect(await tap(data)).toBe(expected)
})

test('a mention in a comment opens the comments, also if the page is open already', async () => {
  const data = { entity: { type: 'news/news', id: 5 } }
  expect(await tap(mention(data))).toBe('/news/5')
  expect(useNavigationState().value.isOpenComments).toBe(false)
  expect(await tap(mention({ ...data, commentId: 12 }))).toBe('/news/5')
  expect(useNavigationState().value.isOpenComments).toBe(true)
})

test('a push for the open page rebuilds it and keeps its query', async () => {
  const lesson = { event: 'lessons/published', data: '{"id":5}' }
  remountForNewRecord(router)
  await router.push('/lesson/5?contextId=2')
  const comment = mention({ entity: { type: 'lesson/lesson', id: 5 }, commentId: 12 })
  for (const push of [lesson, { url: '/study/5' }, comment]) {
    const { reloadRouterCounter } = useSettingsStore()
    expect(await tap(push)).toBe('/lesson/5?contextId=2')
    expect(useSettingsStore().reloadRouterCounter).toBe(reloadRouterCounter + 1)
  }
})

test('a failed registration is shown once', () => {
  vi.useFakeTimers()
  phone.listeners.failed('Нет сервисов')
  phone.listeners.failed('Нет сервисов')
  vi.runAllTimers()
  vi.useRealTimers()
  expect(phone.notice).toHaveBeenCalledOnce()
})

test('the next page repeats a registration that the portal hasn’t answered', async () => {
  const update = vi.spyOn(usePushStore(), 'updateToken')
  update.mockRejectedValueOnce(new OfflineError('No network', false)).mockResolvedValue(undefined)
  phone.listeners.registered('phone-5')
  await flushPromises()
  useFirstbootStore().$patch({ local: false, server: false, push: false })
  startFirstBootLoads()
  expect(update.mock.calls).toEqual([['phone-5'], ['phone-5']])
})
