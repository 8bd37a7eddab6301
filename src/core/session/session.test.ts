import { createMemoryHistory, type RouteRecordRaw } from 'vue-router'
import { beforeEach, expect, test, vi } from 'vitest'
import { answerWith } from '@/test-portal'
import { restartApp } from '@/test-setup'
import { defineAppModule } from '@/core/modules/module'
import { useModulesStore } from '@/core/modules/modules'
import { setAppModules } from '@/core/modules/registry'
import { useNetworkStore } from '@/core/offline/network'
import { connectPortalClient } from '@/core/portal/connect'
import { portalHttpClient, toTuple } from '@/core/portal/http'
import { usePlatformStore } from '@/core/portal/platform'
import { useThemingStore } from '@/core/portal/theming'
import { useNavigationState } from '@/core/router/navigation-state'
import { createAppRouter } from '@/core/router/router'
import { useAuthStore } from './auth'
import { login, loginWithVerification } from './sign-in'
import { users } from './user-record'
import { useUsersStore } from './users'

const notices = vi.hoisted(() => vi.fn(async () => undefined))
vi.mock('@/core/windows/alert', () => ({ showNotice: notices }))
vi.mock('@/core/windows/toast', () => ({ showToast: async () => undefined }))
connectPortalClient()

const onSessionEnd = vi.fn()
setAppModules([
  defineAppModule({ name: 'news', access: false, onSessionEnd }),
  defineAppModule({ name: 'messenger', access: true }),
])

const page = { component: { render: () => null } }
const anonymous = { forAnon: true, layout: 'auth-layout' } as const
const routes: RouteRecordRaw[] = [
  { path: '/', name: 'dashboard', ...page },
  { path: '/platform', name: 'platform', meta: anonymous, ...page },
  { path: '/support', name: 'support', meta: anonymous, ...page },
  { path: '/login', name: 'login', meta: { ...anonymous, platformRequired: true }, ...page },
  { path: '/logout', name: 'logout', meta: { layout: 'auth-layout' }, ...page },
  { path: '/news/:id?', name: 'news', meta: { module: 'news' }, ...page },
  { path: '/dummy/:module', name: 'dummy', ...page },
  { path: '/:path(.*)*', name: 'not-found', meta: { unguarded: true }, ...page },
]

async function open(address: string) {
  const router = createAppRouter(routes, createMemoryHistory())
  await router.push(address)
  return router.currentRoute.value
}

function signIn() {
  usePlatformStore().$patch({ baseUrl: 'https://portal.example', name: 'portal.example' })
  useAuthStore().$patch({ token: 'secret', userId: 7 })
  useUsersStore().setMe({ id: 7, firstName: 'Анна' })
}

beforeEach(() => {
  answerWith({})
  notices.mockClear()
  onSessionEnd.mockClear()
})

test.each([
  ['no portal', '/news', 'platform'],
  ['no portal', '/support', 'support'],
  ['no portal', '/login', 'platform'],
  ['a portal', '/platform', 'login'],
  ['a portal', '/news', 'login'],
  ['a portal', '/logout', 'login'],
  ['a session', '/login', 'dashboard'],
  ['a session', '/news/5', 'dummy'],
  ['a session', '/nowhere', 'not-found'],
])('with %s %s leads to %s', async (state, address, name) => {
  if (state === 'a session') signIn()
  if (state === 'a portal') usePlatformStore().baseUrl = 'https://portal.example'
  expect((await open(address)).name).toBe(name)
})

test('the page for closed modules gets the address that was refused', async () => {
  signIn()
  await open('/news/5?tab=2')
  expect(useNavigationState().value.to).toEqual({ fullPath: '/news/5?tab=2', module: 'news' })
})

test('the first page chooses the fixed portal, over http on this machine', async () => {
  usePlatformStore().setHardcoredPortalName('localhost:8200')
  expect((await open('/')).name).toBe('login')
  expect(usePlatformStore()).toMatchObject({
    baseUrl: 'http://localhost:8200',
    name: 'localhost:8200',
  })
})

test('the first loads run once; the next page repeats those without an answer', async () => {
  signIn()
  useNetworkStore().setStatus(false)
  const answers = [{ status: 502 }, { data: { items: [] } }]
  const prompts = [{ status: 502 }, { data: { title: 'Old', text: 'Choose a new password' } }]
  const requests = answerWith({
    'GET /api/v1/modules': async () => answers.shift()!,
    'POST /api/v1/user/password_update_modal': async () => prompts.shift()!,
    'GET /api/v1/onboarding/actual': {},
  })
  const paths = () => requests.map(({ url }) => new URL(url).pathname)
  await open('/')
  expect(paths()).toEqual([])
  useNetworkStore().setStatus(true)
  await open('/')
  await vi.waitFor(async () => {
    await open('/')
    // The password notice comes after a start without a network, too.
    expect(useUsersStore().openModal).toBe(true)
    expect(answers).toEqual([])
  })
  await open('/')
  expect(paths().filter((path) => path === '/api/v1/modules')).toHaveLength(2)
  expect(paths().filter((path) => path?.includes('onboarding'))).toHaveLength(1)
})

test('a refused token deletes the user’s data and shows one notice', async () => {
  signIn()
  useThemingStore().logo = '/logo.png'
  await open('/')
  answerWith({ 'GET /api/v1/news': { status: 401 } })
  await Promise.all([1, 2, 3].map(() => toTuple(portalHttpClient.get('/api/v1/news'))))
  expect(notices).toHaveBeenCalledTimes(1)

  // The user closes the app without answering the notice.
  await Promise.resolve()
  restartApp()
  const restart = vi.spyOn(location, 'replace').mockReturnValue()
  await open('/news')
  expect(restart).toHaveBeenCalledWith('/login')
  expect(useUsersStore().me).toEqual({})
  expect(users.all()).toEqual([])
  await vi.waitFor(() => expect(onSessionEnd).toHaveBeenCalledTimes(1))
  expect(useAuthStore().userId).toBe('')
  expect([usePlatformStore().name, useThemingStore().logo]).toEqual(['portal.example', '/logo.png'])
})

test('a late refusal of an older token doesn’t end the session', async () => {
  signIn()
  await open('/')
  answerWith({
    'GET /api/v1/news': async () => {
      useAuthStore().token = 'newer'
      return { status: 401 }
    },
  })
  await toTuple(portalHttpClient.get('/api/v1/news'))
  expect(useAuthStore().token).toBe('newer')
})

test.each([undefined, { data: { result: false } }])(
  'a late answer to the first sign-in, %j, doesn’t undo the second',
  async (answer) => {
    usePlatformStore().baseUrl = 'https://portal.example'
    answerWith({
      async 'POST /api/v1/login'() {
        signIn()
        return answer ?? { status: 504 }
      },
    })
    await login({ email: 'anna', password: 'x' }).catch(() => {})
    expect(useAuthStore()).toMatchObject({ token: 'secret', userId: 7 })
  },
)

test.each([
  [{ result: true, token: 'a', user: { id: 1 } }, 'a'],
  [{ result: true, user: { id: 1 } }, ''],
  [{ token: 'a', user: { id: 1 } }, ''],
  [{ result: false, attempts: 3 }, ''],
])('the answer %j signs in with "%s"', async (data, token) => {
  usePlatformStore().baseUrl = 'https://portal.example'
  answerWith({ 'POST /api/v1/login': { data } })
  await login({ email: 'anna', password: 'x' })
  expect(useAuthStore().token).toBe(token)
})

test.each([
  [{ token: 'a', user: { id: 1 } }, 'a'],
  [{ result: false, errors: [] }, ''],
])('the answer %j to a code signs in with "%s"', async (data, token) => {
  usePlatformStore().baseUrl = 'https://portal.example'
  answerWith({ 'GET /api/v1/login/verification/u/code/123456': { data } })
  await loginWithVerification({ uuid: 'u', code: '123456' })
  expect(useAuthStore().token).toBe(token)
})

test('the portal opens and closes modules by its own names', async () => {
  signIn()
  const modules = useModulesStore()
  const answer = (items: unknown[]) => answerWith({ 'GET /api/v1/modules': { data: { items } } })
  answer([
    { name: 'connect', disabled: true },
    { name: 'news', disabled: '0', order: '3', showInMenu: '0' },
    { name: 'constructor', disabled: false },
  ])
  await modules.getModules()
  expect(modules.getModulesAccessByName('messenger')).toBe(false)
  expect(modules.getModuleByName('news')).toMatchObject({
    access: true,
    order: 3,
    showInMenu: false,
  })
  expect(modules.getModulesAccessByName('constructor')).toBe(false)
  answer([])
  await modules.getModules()
  expect(modules.getModulesAccessByName('messenger')).toBe(true)
  expect(modules.getModulesAccessByName('news')).toBe(false)
})

test('a profile requested before the user chose a photo keeps the new one', () => {
  signIn()
  void users.change(7, { avatar: 'new.jpg' }, () => new Promise(() => {}))
  useUsersStore().setMe({ id: 7, firstName: 'Анна', avatar: 'old.jpg' })
  expect(useUsersStore().me.avatar).toBe('new.jpg')
})
