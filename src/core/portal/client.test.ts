import { beforeEach, expect, test, vi } from 'vitest'
import { SilentFailure } from '@/core/failure'
import { answerWith } from '@/test-portal'
import { useNetworkStore } from '@/core/offline/network'
import { useAuthStore } from '@/core/session/auth'
import { endSession } from '@/core/session/end-session'
import { exitPlatform } from '@/core/session/sign-out'
import { language } from '@/core/texts'
import { useLocaleStore } from '@/core/texts/locale'
import { normalizeAnswer } from './answer'
import { connectPortalClient } from './connect'
import { toFormData } from './form'
import { isCancel, portalHttpClient, portalPath, RequestError, toTuple } from './http'
import { getImageUrl } from './image'
import { usePlatformStore } from './platform'
import { useThemingStore } from './theming'

connectPortalClient()

beforeEach(() => {
  usePlatformStore().baseUrl = 'https://portal.example'
  useAuthStore().token = 'secret'
})

test('only requests to the portal carry the token', async () => {
  const requests = answerWith({ 'GET /api/v1/news': {}, 'GET /info': {} })
  await portalHttpClient.get('/api/v1/news/')
  await portalHttpClient.get('https://portal.example/info')
  await portalHttpClient.get('https://portal.example.evil.test/info')
  await portalHttpClient.get('//evil.test/info')
  const tokens = requests.map(({ headers }) => headers.Authorization)
  expect(tokens).toEqual(['secret', 'secret', undefined, undefined])
  expect(requests[0]).toMatchObject({ url: 'https://portal.example/api/v1/news' })
  expect(requests[0]!.headers.Locale).toBe('ru')
})

test('without a portal relative requests aren’t sent', async () => {
  usePlatformStore().baseUrl = ''
  const requests = answerWith({})
  const [, error] = await toTuple(portalHttpClient.get('/api/v1/news'))
  expect(error).toBeInstanceOf(SilentFailure)
  expect(requests).toEqual([])
})

test.each([
  ['the page of a public network', '<!DOCTYPE html><title>Free Wi-Fi</title>'],
  ['incomplete JSON', '{"items":[{"id":1,"ti'],
  ['an empty text', ''],
])('%s isn’t taken for an answer of the portal', async (_, sent) => {
  answerWith({ 'GET /api/v1/news': { data: sent } })
  const [data, error] = await toTuple(portalHttpClient.get('/api/v1/news'))
  expect([data, error?.response]).toEqual([null, undefined])
})

test('a read that is refused with status 200 has failed; without a reason `result` is data', async () => {
  const refusal = { result: false, message: 'Not today' }
  answerWith({
    'GET /api/v1/news': { data: refusal },
    'GET /api/v1/push': { data: { result: false } },
  })
  const [, error] = await toTuple(portalHttpClient.get('/api/v1/news'))
  expect(error?.response?.data).toEqual(refusal)
  const [data] = await toTuple(portalHttpClient.get('/api/v1/push'))
  expect(data).toEqual({ result: false })
})

test('an answer that arrives after the end of its session is dropped', async () => {
  let answer: (answer: { data: string }) => void = () => {}
  answerWith({ 'GET /api/v1/news': () => new Promise((resolve) => (answer = resolve)) })
  const call = toTuple(portalHttpClient.get('/api/v1/news'))
  await new Promise((resolve) => setTimeout(resolve))
  endSession()
  answer({ data: 'of the last person' })
  const [data, error] = await call
  expect(data).toBeNull()
  expect(isCancel(error)).toBe(true)
})

test('an answer in the former language is asked for again', async () => {
  answerWith({
    async 'GET /api/v1/news'({ headers }) {
      const { Locale: locale } = headers
      language.value = 'en'
      return { data: { locale } }
    },
  })
  const { data } = await portalHttpClient.get('/api/v1/news')
  expect(data).toEqual({ locale: 'en' })
  language.value = 'ru'
})

test('a read that fails while the phone changes networks is repeated, a write isn’t', async () => {
  const network = useNetworkStore()
  let isSwitched = false
  const failOnce = async () => {
    if (isSwitched) return { data: 'new' }
    // The phone reports the new network before requests over the old one fail.
    network.setStatus(false)
    network.setStatus((isSwitched = true))
    throw new RequestError('Network Error')
  }
  answerWith({ 'GET /api/v1/news': failOnce, 'POST /api/v1/vote': failOnce })
  expect((await portalHttpClient.get('/api/v1/news')).data).toBe('new')
  isSwitched = false
  await expect(portalHttpClient.post('/api/v1/vote')).rejects.toThrow('Network Error')
  // Some writes are a GET.
  const ifUnanswered = async (send: () => Promise<unknown>) => send()
  for (const options of [{ ifUnanswered }, { isWrite: true }]) {
    isSwitched = false
    await expect(portalHttpClient.get('/api/v1/news', options)).rejects.toThrow('Network Error')
  }
})

test('a record is read again if a write to it was answered first', async () => {
  let status = 'new'
  const arrivals: (() => void)[] = []
  // Answers show the record as it was when the portal was asked, and arrive late.
  const read = () => {
    const data = status
    return new Promise<object>((resolve) => arrivals.push(() => resolve({ data })))
  }
  answerWith({
    'GET /api/v1/task/5': read,
    'GET /api/v1/task/55': read,
    async 'POST /api/v1/task/5/answer'() {
      status = 'done'
      return {}
    },
  })
  const [task, other] = ['5', '55'].map((id) => portalHttpClient.get(`/api/v1/task/${id}`))
  await vi.waitFor(() => expect(arrivals).toHaveLength(2))
  await portalHttpClient.post('/api/v1/task/5/answer')
  for (const arrive of arrivals.splice(0)) arrive()
  expect((await other!).data).toBe('new')
  await vi.waitFor(() => expect(arrivals).toHaveLength(1))
  arrivals[0]!()
  expect((await task!).data).toBe('done')
})

test('a page with a form that saves to its record all the time loads nevertheless', async () => {
  answerWith({
    async 'GET /api/v1/task/5'() {
      await portalHttpClient.post('/api/v1/task/5/answer')
      await new Promise((go) => setTimeout(go))
      return { data: 'task' }
    },
    'POST /api/v1/task/5/answer': {},
  })
  expect((await portalHttpClient.get('/api/v1/task/5')).data).toBe('task')
})

test.each([
  ['at once', 0],
  ['after a long silence', 20_000],
])(
  'a read is sent again that begins as the network comes back and fails %s',
  async (_, silence) => {
    vi.useFakeTimers()
    const network = useNetworkStore()
    network.setStatus(false)
    network.setStatus(true)
    let tries = 0
    answerWith({
      'GET /api/v1/news': async () => {
        if (++tries % 2 === 0) return { data: 'new' }
        await new Promise((fail) => setTimeout(fail, silence))
        throw new RequestError('Network Error')
      },
    })
    const read = portalHttpClient.get('/api/v1/news')
    await vi.advanceTimersByTimeAsync(silence + 2000)
    expect((await read).data).toBe('new')
    await vi.advanceTimersByTimeAsync(10_000)
    const late = expect(portalHttpClient.get('/api/v1/news')).rejects.toThrow('Network Error')
    await vi.advanceTimersByTimeAsync(silence)
    await late
    vi.useRealTimers()
  },
)

test('a read that got no answer for a minute fails then, also if the network had just come back', async () => {
  vi.useFakeTimers()
  useNetworkStore().setStatus(false)
  useNetworkStore().setStatus(true)
  answerWith({
    'GET /api/v1/news': async () => {
      await new Promise((resolve) => setTimeout(resolve, 60_000))
      throw new RequestError('No answer in time')
    },
  })
  const failed = vi.fn()
  portalHttpClient.get('/api/v1/news').catch(failed)
  await vi.advanceTimersByTimeAsync(60_000)
  expect(failed).toHaveBeenCalled()
  vi.useRealTimers()
})

test('an answer of a portal that the user has left changes nothing', async () => {
  const platform = usePlatformStore()
  platform.setHardcoredPortalName('fixed.example')
  let answer: (answer: { data: object }) => void = () => {}
  answerWith({ 'GET /api/v1/quorvane/info': () => new Promise((resolve) => (answer = resolve)) })
  const late = platform.checkPlatform({ host: 'slow.example' })
  await vi.waitFor(() => expect(answer).toHaveLength(1))
  exitPlatform()
  expect(platform.hardcoredPortalName).toBe('fixed.example')

  answerWith({ 'GET /api/v1/quorvane/info': { data: { result: true } } })
  for (const host of ['slow.example', 'next.example']) {
    await platform.checkPlatform({ host })
    // Without an address in the answer the portal keeps the host that was typed.
    expect([platform.name, platform.baseUrl]).toEqual([host, `https://${host}`])
  }
  answer({ data: {} })
  await late.catch(() => {})
  expect(platform.name).toBe('next.example')
})

test('only a portal is chosen, and no late answer of another host replaces it', async () => {
  const platform = usePlatformStore()
  platform.forgetPortal()
  let answerLate = () => {}
  const later = new Promise<void>((resolve) => (answerLate = resolve))
  answerWith({
    'GET /api/v1/quorvane/info': async ({ url }) => {
      const [host] = new URL(url).host.split('.')
      if (host === 'late' || host === 'lost') await later
      if (host === 'lost') throw new RequestError('Network Error')
      return { data: { result: host !== 'shop' } }
    },
  })
  await expect(platform.checkPlatform({ host: 'shop.example' })).rejects.toThrow('no portal')
  expect(platform.baseUrl).toBe('')
  const others = ['late.example', 'lost.example'].map((host) => platform.checkPlatform({ host }))
  await platform.checkPlatform({ host: 'chosen.example' })
  answerLate()
  await Promise.allSettled(others)
  expect([platform.name, platform.baseUrl]).toEqual(['chosen.example', 'https://chosen.example'])
})

test('a portal can be chosen that sends its languages as a record and leaves out other fields', async () => {
  const data = {
    result: true,
    locales: { langs: { 0: 'ru', 2: 'uz' }, locale: 'ru' },
    customization: { passwordChange: null, colors: { blue: null, red: 'rgba(1,2,3,1)' } },
    OAuthProvider: [],
    telegram: null,
  }
  answerWith({ 'GET /api/v1/quorvane/info': { data } })
  const platform = usePlatformStore()
  platform.telegram = 'bereg_bot'
  await platform.checkPlatform({ host: 'odd.example' })
  expect(platform.telegram).toBe('bereg_bot')
  expect(useLocaleStore().langs).toEqual(['ru', 'uz'])
  expect([platform.oauthProvider, platform.passwordRecoveryAccess]).toEqual([null, true])
  expect(useThemingStore().cssVars).toBe(':root {\n--red:rgba(1,2,3,1);\n}')
})

test('portalPath encodes ids', () => {
  expect(portalPath`/api/v1/lesson/${'a/../b?c'}/x`).toBe('/api/v1/lesson/a%2F..%2Fb%3Fc/x')
})

test('toFormData gives nested values the names that the portal reads', () => {
  const file = new File(['x'], 'a.txt')
  const data = { a: { b: [1, 2] }, x: null, y: false, z: 0, empty: [], file, none: undefined }
  const entries = (form: FormData) =>
    [...form].map(([name, value]) => [name, typeof value === 'string' ? value : value.name])
  expect(entries(toFormData(data))).toEqual([
    ['a[b][0]', '1'],
    ['a[b][1]', '2'],
    ['y', 'false'],
    ['z', '0'],
    ['file', 'a.txt'],
  ])
  expect(
    entries(toFormData({ a: 1, y: false }, { prefix: ['data'], removeFalsyData: true })),
  ).toEqual([['data[a]', '1']])
})

test('the address of a picture holds the token and the options', () => {
  const image = { id: 7, name: 'лицо.png' }
  expect(getImageUrl(image, { keepRatio: true, format: 'webp', width: 300 })).toBe(
    'https://portal.example/api/v1/image/7/%D0%BB%D0%B8%D1%86%D0%BE.png?token=secret&contain=1&convert=webp&width=300',
  )
  expect(getImageUrl(null)).toBeNull()
  const coded = normalizeAnswer({ id: 7, name: 'a&amp;b.png' })
  expect(getImageUrl(coded)).toContain('/7/a%26amp%3Bb.png?')
})
