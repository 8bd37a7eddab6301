import { expect, test, vi } from 'vitest'
import { normalizeAnswer } from '@/core/portal/answer'
import { createPortal, type Portal } from '.'
import { signIns } from './world'

const origin = 'http://portal.test'

/** Calls the portal as the app does: a form when there are fields, the token once there is one. */
function caller(portal: Portal = createPortal()) {
  let token = ''
  async function send(call: string, fields?: Record<string, string>, headers = {}) {
    const [method, path] = call.split(' ')
    const body = fields && new FormData()
    for (const [name, value] of Object.entries(fields ?? {})) body!.append(name, value)
    const request = new Request(origin + path, { method, body, headers })
    if (token) request.headers.set('Authorization', token)
    return portal.fetch(request)
  }
  async function call(...asked: Parameters<typeof send>) {
    const answer = await send(...asked)
    return { status: answer.status, ...normalizeAnswer(await answer.json()) }
  }
  async function signIn({ login, password }: { login: string; password: string }) {
    const answer = await call('POST /api/v1/login', { username: login, password })
    token = answer.token ?? ''
    return answer
  }
  return { portal, send, call, signIn }
}

test('a token opens the portal until its owner signs out', async () => {
  const { call, signIn } = caller()
  expect(await call('GET /api/v1/user/me')).toMatchObject({
    status: 401,
    message: expect.any(String),
  })
  const { user } = await signIn(signIns.employee)
  expect((await call('GET /api/v1/user/me')).data).toEqual(user)
  expect((await call('GET /api/v1/logout')).status).toBe(200)
  expect((await call('GET /api/v1/user/me')).status).toBe(401)
})

test('after five wrong passwords the right one is refused, too, for some minutes', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { signIn } = caller()
  const wrong = { ...signIns.employee, password: 'guess' }
  for (const attempts of [4, 3, 2, 1]) {
    expect(await signIn(wrong)).toMatchObject({ result: false, attempts })
  }
  expect(await signIn(wrong)).toMatchObject({ result: false, attempts: 0, newAttemptTime: 300 })
  vi.advanceTimersByTime(299_000)
  expect(await signIn(signIns.employee)).toMatchObject({ result: false, newAttemptTime: 1 })
  vi.advanceTimersByTime(1000)
  expect(await signIn(signIns.employee)).toMatchObject({ result: true })
  vi.useRealTimers()
})

test('the code from the e-mail completes a sign-in; three wrong ones end it', async () => {
  const { portal, call, signIn } = caller()
  const lastCode = () => portal.world.mails.at(-1)!.text
  const first = await signIn(signIns.secondFactor)
  expect(first.token).toBeUndefined()
  const check = (uuid: string, code: string) =>
    call(`GET /api/v1/login/verification/${uuid}/code/${code}`)
  expect(await check(first.uuid, lastCode())).toMatchObject({
    result: true,
    token: expect.any(String),
  })
  expect(await check(first.uuid, lastCode())).toMatchObject({ result: false, backToLogin: true })

  const { uuid } = await signIn(signIns.secondFactor)
  for (const backToLogin of [undefined, undefined, true]) {
    const { result, errors, ...answer } = await check(uuid, 'wrong')
    expect({ result, back: answer.backToLogin }).toEqual({ result: false, back: backToLogin })
    expect(errors).toHaveLength(1)
  }
  expect(await signIn(signIns.secondFactor)).toMatchObject({ result: false, newAttemptTime: 300 })
})

test('a link by e-mail sets a new password once and ends all sessions', async () => {
  const { portal, call, signIn } = caller()
  const { login } = signIns.employee
  await signIn(signIns.employee)
  const other = caller(portal)
  await other.call('POST /api/v1/login/password_restore', { username: login })
  const link = new URL(portal.world.mails.at(-1)!.text).pathname
  const update = `POST ${link.replace('/login/password/', '/api/v1/login/password_update/')}`

  const weak = { password: 'short', password_confirm: 'short' }
  expect((await other.call(update, weak)).status).toBe(422)
  const password = 'NewShore7'
  const strong = { password, password_confirm: password }
  expect((await other.call(update, strong)).result).toBe(true)
  expect((await other.call(update, strong)).status).toBe(422)
  expect((await call('GET /api/v1/user/me')).status).toBe(401)
  expect((await signIn({ login, password })).result).toBe(true)
})

test('the portal sends a token only to the app', async () => {
  const { portal, send, signIn } = caller()
  const { token } = await signIn(signIns.employee)
  const enter = async (returnUrl: string) => {
    const address = `/enter?token=${token}&returnUrl=${encodeURIComponent(returnUrl)}`
    return (await send(`GET ${address}`)).headers.get('Location')
  }
  expect(await enter('/library/7')).toBe(`${origin}/library/7`)
  expect(await enter('https://elsewhere.test/')).toBeNull()

  const { login, password } = signIns.employee
  const signOn = async (backUrl: string) => {
    const address = `/login/oauth?backUrl=${encodeURIComponent(backUrl)}`
    return (await send(`POST ${address}`, { login, password })).headers.get('Location')
  }
  const back = new URL((await signOn('com.quorvane.veltrano:///login-oauth-result'))!)
  expect(back.pathname).toBe('/login-oauth-result')
  expect(back.searchParams.get('portal')).toBe(origin)
  expect(portal.world.sessions.has(back.searchParams.get('token')!)).toBe(true)
  expect(await signOn('https://elsewhere.test/')).toBeNull()
})

test('each portal has its own data', async () => {
  const avatarsAfterUpload = async () => {
    const { portal, call, signIn } = caller()
    const { user } = await signIn(signIns.manager)
    const before = (await call('GET /api/v1/user/avatar')).avatars.length
    portal.world.people
      .find(({ id }) => id === user.id)!
      .avatars.push({ id: 99, image: '/new.png' })
    return [before, (await call('GET /api/v1/user/avatar')).avatars.length]
  }
  expect(await avatarsAfterUpload()).toEqual([2, 3])
  expect(await avatarsAfterUpload()).toEqual([2, 3])
})

test('answers come in the language of the app', async () => {
  const { call, signIn } = caller()
  await signIn(signIns.employee)
  const firstStatus = async (Locale: string) =>
    (await call('GET /api/v1/user/status/list', undefined, { Locale })).statuses[0].text
  expect(await firstStatus('en')).toBe('On vacation')
  expect(await firstStatus('ky')).toBe('Өргүүдө')
  expect(await firstStatus('de')).toBe('В отпуске')
  const { categories } = await call('GET /api/v1/quiz', undefined, { Locale: 'uz' })
  expect(categories[1].title, 'a label within a record').toBe('Yakunlangan')
})

test('the phone gets missing and changed materials, and those to delete', async () => {
  const { portal, call, signIn } = caller()
  const { user } = await signIn(signIns.employee)
  const record = (id: number, modificationDate: string) => ({
    id,
    type: 'lesson/lesson' as const,
    modificationDate,
  })
  const rest = { favoriteId: 1, favoriteDate: '1', available: true, entity: {} }
  portal.world.saved.set(user.id, [
    { ...record(1, 'new'), ...rest },
    { ...record(2, 'same'), ...rest },
  ])
  const sync = async (kept: object) =>
    (await call('POST /api/v1/favorite', { 'cache[]': JSON.stringify(kept) })).items.map(
      ({ id, available }: { id: number; available: boolean }) => [id, available],
    )
  expect(await sync(record(2, 'same'))).toEqual([[1, true]])
  expect(await sync(record(1, 'old'))).toEqual([
    [1, true],
    [2, true],
  ])
  expect(await sync(record(3, 'gone'))).toContainEqual([3, false])
})

test('tests can delay, refuse and cut off calls, and end that', async () => {
  const { portal, call, signIn } = caller()
  await signIn(signIns.employee)
  const restore = portal.fail('GET /api/v1/user/*', 500, { message: 'Broken' })
  expect(await call('GET /api/v1/user/me')).toEqual({ status: 500, message: 'Broken' })
  expect((await call('GET /api/v1/modules')).status).toBe(200)
  restore()

  const reconnect = portal.disconnect('* /*')
  await expect(call('GET /api/v1/user/me')).rejects.toThrow(TypeError)
  reconnect()

  portal.delay('GET /api/v1/user/me', 40)
  const started = performance.now()
  expect((await call('GET /api/v1/user/me')).status).toBe(200)
  expect(performance.now() - started).toBeGreaterThanOrEqual(39)
  expect(portal.requests.map(({ method, path }) => `${method} ${path}`)).toEqual([
    'POST /api/v1/login',
    'GET /api/v1/user/me',
    'GET /api/v1/modules',
    'GET /api/v1/user/me',
    'GET /api/v1/user/me',
  ])
  expect((portal.requests[0]!.body as FormData).get('username')).toBe(signIns.employee.login)
})

test('every material in the portal’s answers can be loaded', async () => {
  const { send, signIn } = caller()
  await signIn(signIns.manager)
  const address: Record<string, string> = {
    lesson: 'lesson',
    scorm: 'lesson',
    test: 'test',
    plan: 'plan',
    quest: 'quest',
    dialog: 'dialog',
    task: 'task',
    event: 'event',
  }
  const lists = ['lesson', 'test', 'plan', 'quest', 'dialog'].map((kind) => `my_study/${kind}`)
  const open = new Set([...lists, 'plan', 'quest', 'event', 'dialogs', 'notice'])
  const missing: string[] = []
  // The loop includes pages that are added while it runs.
  for (const page of open) {
    const answer = await send(`GET /api/v1/${page}`)
    if (!answer.ok) missing.push(page)
    JSON.stringify(await answer.json(), (_key, value) => {
      const kind = address[String(value?.type).split('/')[0]!]
      // A place in a quest's stage holds its material, or an event that is still to be chosen.
      const id = value?.materialNumber ? value.data.id : value?.id
      if (kind && id) open.add(`${kind}/${id}`)
      if (value?.stageNumber) open.add(`${page.split('/stage')[0]}/stage/${value.id}`)
      return value
    })
  }
  expect(missing).toEqual([])
})
