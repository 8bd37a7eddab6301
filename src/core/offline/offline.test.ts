import { defineStore } from 'pinia'
import { effectScope, nextTick } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { answerWith } from '@/test-portal'
import { restartApp } from '@/test-setup'
import { connectPortalClient } from '@/core/portal/connect'
import { toFormData } from '@/core/portal/form'
import { portalHttpClient, RequestError } from '@/core/portal/http'
import { draftNow } from '@/core/drafts/drafts'
import { useDraft } from '@/core/drafts/use-draft'
import { usePlatformStore } from '@/core/portal/platform'
import { ChunkLoadError } from '@/core/reload'
import { useAuthStore } from '@/core/session/auth'
import { backendLogout } from '@/core/session/sign-out'
import { provideStores } from '@/core/store/actions'
import { reopenPersistence } from '@/core/store/persistence'
import { t } from '@/core/texts'
import { modalsStack } from '@/core/windows/stack'
import { discardArrived, sendInQueue, sendToList } from './unsent-items'
import { restartSnapshot } from './restart-snapshot'
import { useNetworkStore } from './network'
import { OfflineError } from './offline-error'
import { replayStoredRequests } from './replay'
import { sendQuery } from './send-query'
import { dropAbandonedRequests, dropWaiting, waitingPayloads } from './waiting'

const toasts = vi.hoisted(() => vi.fn(async () => undefined))
vi.mock('@/core/windows/toast', () => ({ showToast: toasts, toasts: [] }))
vi.mock('@/core/router/current', () => ({ currentPage: () => ({ meta: {} }) }))
connectPortalClient()

const useNotes = defineStore('notes', {
  actions: {
    async save(text: unknown) {
      return (await portalHttpClient.post('/api/v1/note', { text })).data
    },
    async read() {
      return (await portalHttpClient.get<object>('/api/v1/note')).data
    },
    setVote: (vote: object) => portalHttpClient.post('/api/v1/vote', vote),
  },
})
const useHome = defineStore('home', {
  actions: { setVote: (vote: object) => portalHttpClient.post('/api/v1/vote', vote) },
})
provideStores({ notes: async () => useNotes, home: async () => useHome })

function signIn(userId: number) {
  useAuthStore().$patch({ token: `token-${userId}`, userId })
}

beforeEach(() => {
  usePlatformStore().$patch({ name: 'portal.example', baseUrl: 'https://portal.example' })
  signIn(1)
  takeNotices()
})

async function writeOffline(text: unknown) {
  useNetworkStore().setStatus(false)
  await expect(sendQuery('set', useNotes().save, text)).rejects.toMatchObject({ queued: true })
}
/** Closes the open notices and gives their texts. */
const takeNotices = () =>
  modalsStack.splice(0).map(({ content, listeners }) => {
    listeners.beforeClosed?.(true)
    return (content as { html: string }).html
  })
const waiting = () => useNetworkStore().storedRequests.map(({ query }) => query)

test('offline a write is queued; a read is refused, and so is a write that can’t be stored', async () => {
  useNetworkStore().setStatus(false)
  const asked = answerWith({})
  const refused = { queued: false, message: expect.any(String) }
  await expect(sendQuery('get', useNotes().save, 'a')).rejects.toMatchObject(refused)
  await expect(sendQuery('post', useNotes().save, 'a')).rejects.toMatchObject(refused)
  await expect(sendQuery('set', useNotes().save, toFormData({ a: 1 }))).rejects.toMatchObject(
    refused,
  )
  await expect(
    sendQuery('set', useNotes().save, { file: new File([], 'a') }),
  ).rejects.toMatchObject(refused)
  await writeOffline({ id: 5, tags: ['x'] })
  expect(waiting()).toEqual([{ id: 5, tags: ['x'] }])
  expect(asked).toEqual([])
})

test('queued writes are sent once and in order after a restart', async () => {
  await writeOffline('first')
  await writeOffline('second')
  await Promise.resolve()
  restartApp()
  expect(waiting()).toEqual(['first', 'second'])

  useNetworkStore().setStatus(true)
  const asked = answerWith({ 'POST /api/v1/note': {} })
  await Promise.all([replayStoredRequests(), replayStoredRequests()])
  expect(asked.map(({ data }) => JSON.parse(data).text)).toEqual(['first', 'second'])
  expect(waiting()).toEqual([])
  // Pages are read again once for both, and not after a write whose screen waits for the answer.
  await sendQuery('set', useNotes().save, 'third', { isDurable: true })
  expect(useNetworkStore().lateWrites).toBe(1)
})

test('signing out sends queued writes first', async () => {
  vi.spyOn(location, 'replace').mockReturnValue()
  await writeOffline('a')
  useNetworkStore().setStatus(true)
  const asked = answerWith({ 'POST /api/v1/note': {}, 'GET /api/v1/logout': {} })
  await backendLogout()
  expect(asked.map(({ url }) => new URL(url).pathname)).toEqual(['/api/v1/note', '/api/v1/logout'])
})

test('signing out waits until the user has read what the portal has refused', async () => {
  const reload = vi.spyOn(location, 'replace').mockReturnValue().mockClear()
  await writeOffline('a')
  useNetworkStore().setStatus(true)
  const asked = answerWith({ 'POST /api/v1/note': { status: 422 }, 'GET /api/v1/logout': {} })
  const signedOut = backendLogout()
  await vi.waitFor(() => expect(modalsStack).toHaveLength(1))
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect(reload).not.toHaveBeenCalled()
  // The user may have put the phone away.
  expect(asked.at(-1)!.url).toContain('logout')
  expect(useAuthStore().isSignedIn).toBe(false)
  takeNotices()
  await signedOut
  expect(reload).toHaveBeenCalled()
})

test('signing out waits for a write that is sent after the user has decided on it', async () => {
  vi.useFakeTimers()
  vi.spyOn(location, 'replace').mockReturnValue()
  const scope = effectScope()
  const { draft } = scope.run(() => useDraft('note/1', () => ({ text: 'Dear' })))!
  draft.value.text = 'Dear all'
  useNetworkStore().setStatus(false)
  const options = { draft: 'note/1', refetch: useNotes().read }
  await sendQuery('set', useNotes().save, 'Dear all', options).catch(() => {})
  scope.stop()
  useNetworkStore().setStatus(true)
  const saved = vi.fn()
  answerWith({
    'GET /api/v1/note': { data: { text: 'Hello' } },
    'POST /api/v1/note': async () => {
      await new Promise((resolve) => setTimeout(resolve, 1000))
      saved()
      return {}
    },
    'GET /api/v1/logout': async () => {
      expect(saved).toHaveBeenCalled()
      return {}
    },
  })
  const signedOut = backendLogout()
  await vi.waitFor(() => expect(modalsStack).toHaveLength(1))
  await vi.advanceTimersByTimeAsync(10_000)
  void modalsStack.pop()!.listeners.closed(false)
  await vi.advanceTimersByTimeAsync(2000)
  await signedOut
  vi.useRealTimers()
})

test('a browser window doesn’t send what another one has sent', async () => {
  await writeOffline('a')
  useNetworkStore().setStatus(true)
  for (const key of Object.keys(localStorage)) localStorage.removeItem(key)
  const asked = answerWith({ 'POST /api/v1/note': {} })
  await replayStoredRequests()
  expect(asked).toEqual([])
  expect(waiting()).toEqual([])
})

test.each([
  ['no answer', undefined, ['a', 'b']],
  ['the end of the session', { status: 401 }, ['a', 'b']],
  ['an unreachable portal', { status: 503 }, ['a', 'b']],
  ['a refusal', { status: 422 }, []],
  ['an error of the portal', { status: 500 }, ['a', 'b']],
  ['a refusal in an answer', { data: { result: false } }, []],
])('what stays in the queue after %s', async (_name, answer, left) => {
  await writeOffline('a')
  await writeOffline('b')
  useNetworkStore().setStatus(true)
  answerWith({ 'POST /api/v1/note': answer })
  await replayStoredRequests()
  expect(waiting()).toEqual(left)
})

test.each([
  ['no answer', undefined],
  ['504', { status: 504 }],
])('a write that can’t be sent holds up only those of its own queue: %s', async (_, answer) => {
  const useLikes = defineStore('likes', {
    actions: { like: async () => void (await portalHttpClient.post('/api/v1/like')) },
  })
  provideStores({ likes: async () => useLikes })
  await writeOffline('a')
  await sendQuery('set', useLikes().like).catch(() => {})
  useNetworkStore().setStatus(true)
  const asked = answerWith({ 'POST /api/v1/like': {}, 'POST /api/v1/note': answer })
  await replayStoredRequests()
  expect(asked.map(({ url }) => url.split('/').at(-1))).toEqual(['note', 'like'])
  expect(waiting()).toEqual(['a'])
})

test('without a valid token nothing is sent; a write that ends each session is refused', async () => {
  await writeOffline('a')
  await writeOffline('b')
  useNetworkStore().setStatus(true)
  const asked = answerWith({ 'POST /api/v1/note': { status: 401 } })
  await replayStoredRequests()
  await replayStoredRequests()
  expect([asked.length, waiting()]).toEqual([1, ['a', 'b']])
  signIn(1)
  await replayStoredRequests()
  expect([asked.length, waiting()]).toEqual([2, ['b']])
})

test('a write that is queued while the queue is being sent is sent, too', async () => {
  await writeOffline('a')
  useNetworkStore().setStatus(true)
  const asked = answerWith({
    async 'POST /api/v1/note'() {
      if (asked.length === 1) {
        await writeOffline('b')
        useNetworkStore().setStatus(true)
        void replayStoredRequests()
      }
      return {}
    },
  })
  await replayStoredRequests()
  await replayStoredRequests()
  expect(waiting()).toEqual([])
})

test('a write is queued if the network goes while older ones are being sent', async () => {
  await writeOffline('a')
  useNetworkStore().setStatus(true)
  answerWith({
    async 'POST /api/v1/note'() {
      useNetworkStore().setStatus(false)
      return { status: 503 }
    },
  })
  void replayStoredRequests()
  await expect(sendQuery('set', useNotes().save, 'b')).rejects.toMatchObject({ queued: true })
  expect(waiting()).toEqual(['a', 'b'])
})

test('a write is sent only for the user and portal it was made for', async () => {
  await writeOffline('mine')
  useNetworkStore().setStatus(true)
  const asked = answerWith({ 'POST /api/v1/note': {} })
  signIn(2)
  await replayStoredRequests()
  signIn(1)
  usePlatformStore().name = 'other.example'
  await replayStoredRequests()
  expect(asked).toEqual([])
  // The portal has moved.
  usePlatformStore().$patch({ name: 'portal.example', baseUrl: 'https://moved.example' })
  await replayStoredRequests()
  expect(asked.map(({ url }) => url)).toEqual(['https://moved.example/api/v1/note'])
})

test('a write that hangs delays reads for two seconds, once', async () => {
  vi.useFakeTimers()
  await writeOffline('a')
  useNetworkStore().setStatus(true)
  let answer: (answer: object) => void
  answerWith({ 'POST /api/v1/note': () => new Promise((go) => (answer = go)) })
  const sent = replayStoredRequests()
  const read = vi.fn(async () => {})
  const reading = sendQuery('get', read)
  await vi.advanceTimersByTimeAsync(1900)
  expect(read).not.toHaveBeenCalled()
  await vi.advanceTimersByTimeAsync(200)
  await reading
  await sendQuery('get', read)
  expect(read).toHaveBeenCalledTimes(2)
  answer!({})
  await sent
  vi.useRealTimers()
})

test('a write is queued behind a waiting one of its record, and both are sent', async () => {
  vi.useFakeTimers()
  await writeOffline({ id: 5, vote: 1 })
  useNetworkStore().setStatus(true)
  const votes = (requests: { data?: string }[]) =>
    requests
      .flatMap(({ data }) => (data ? [JSON.parse(data).text] : []))
      .map(({ id, vote }) => [id, vote])
  answerWith({
    'POST /api/v1/note': async ({ data }) => ({ status: data.includes('"id":5') ? 504 : 200 }),
  })
  await replayStoredRequests()
  const vote = (id: number) => sendQuery('set', useNotes().save, { id, vote: 0 })
  await expect(vote(5)).rejects.toMatchObject({ queued: true })
  await vote(6)
  await vi.advanceTimersByTimeAsync(0)
  const asked = answerWith({ 'POST /api/v1/note': {} })
  await vi.advanceTimersByTimeAsync(6000)
  expect(votes(asked)).toEqual([
    [5, 1],
    [5, 0],
  ])
  vi.useRealTimers()
})

test('a write with its own queue is sent after an older one that still waits', async () => {
  await writeOffline('60')
  useNetworkStore().setStatus(true)
  const asked = answerWith({ 'POST /api/v1/note': {} })
  await sendQuery('post', useNotes().save, '90', { isDurable: true }).catch(() => {})
  await replayStoredRequests()
  expect(asked.map(({ data }) => JSON.parse(data).text)).toEqual(['60', '90'])
})

test('a deletion doesn’t wait for an older one that got no answer, also in the queue', async () => {
  answerWith({})
  for (const text of ['a', 'b'])
    await sendQuery('set', useNotes().save, text, { isDurable: true }).catch(() => {})
  expect(waiting()).toEqual(['a', 'b'])
  expect(toasts).toHaveBeenLastCalledWith(
    expect.objectContaining({ message: t('services.sendQuery.no_answer') }),
  )
  answerWith({
    'POST /api/v1/note': async ({ data }) => {
      if (JSON.parse(data).text === 'a') throw new RequestError('Network Error')
      return {}
    },
  })
  await sendQuery('set', useNotes().save, 'c', { isDurable: true })
  await replayStoredRequests()
  expect(waiting()).toEqual(['a'])
})

test('likes of different stores are sent in order', async () => {
  useNetworkStore().setStatus(false)
  for (const [store, { setVote }] of [useNotes(), useHome()].entries())
    await sendQuery('set', setVote, { id: 5, store }, { queue: 'likes' }).catch(() => {})
  useNetworkStore().setStatus(true)
  const arrived: number[] = []
  answerWith({
    async 'POST /api/v1/vote'({ data }) {
      const { store } = JSON.parse(data)
      if (store === 0) await new Promise((resolve) => setTimeout(resolve, 20))
      arrived.push(store)
      return {}
    },
  })
  await replayStoredRequests()
  expect(arrived).toEqual([0, 1])
})

test('a refusal of a write that was dropped while it was sent isn’t reported', async () => {
  await writeOffline('a')
  useNetworkStore().setStatus(true)
  answerWith({
    async 'POST /api/v1/note'() {
      dropWaiting(useNotes().save)
      return { status: 404 }
    },
  })
  await replayStoredRequests()
  expect(takeNotices()).toEqual([])
})

test('writes of a queue are all queued at once', async () => {
  let settle = () => {}
  const sent = new Promise<void>((resolve) => (settle = resolve))
  const asked = answerWith({ 'POST /api/v1/note': () => sent.then(() => ({ status: 200 })) })
  const writes = ['60', '90'].map((text) =>
    sendQuery('set', useNotes().save, text, { isDurable: true }),
  )
  expect(waiting()).toEqual(['60', '90'])
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  settle()
  await Promise.all(writes)
  expect(asked.map(({ data }) => JSON.parse(data).text)).toEqual(['60', '90'])
  expect(waiting()).toEqual([])
})

test('a refused write restores its draft and quotes it', async () => {
  const scope = effectScope()
  const { draft, discard } = scope.run(() => useDraft('note/1', () => ''))!
  draft.value = 'Dear all'
  useNetworkStore().setStatus(false)
  const sending = sendQuery(
    'set',
    useNotes().save,
    { text: '<p>Dear all</p>' },
    { draft: 'note/1' },
  )
  await expect(sending).rejects.toMatchObject({ queued: true })
  discard()
  scope.stop()
  useNetworkStore().setStatus(true)
  answerWith({ 'POST /api/v1/note': { status: 422, data: { message: 'Too late' } } })
  await replayStoredRequests()
  expect(takeNotices()).toEqual(['«Dear all»: Too late'])
  expect(draftNow('note/1')).toBe('Dear all')
})

test('messages that are refused later are quoted in one notice', async () => {
  useNetworkStore().setStatus(false)
  await sendInQueue('chat/5', useNotes().save, { text: 'On my way', files: [] })
  await sendInQueue('chat/6', useNotes().save, { text: 'Me too', files: [] })
  vi.useFakeTimers({ now: Date.now() + 120_000 })
  useNetworkStore().setStatus(true)
  let settle = () => {}
  const hangs = new Promise<void>((resolve) => (settle = resolve))
  answerWith({
    async 'POST /api/v1/note'({ data }) {
      if (data.includes('Me too')) await hangs
      return { status: 403, data: { message: 'Closed' } }
    },
  })
  const replayed = replayStoredRequests()
  await vi.waitFor(() => expect(modalsStack).toHaveLength(1))
  expect(modalsStack[0]!.content).toEqual({ html: '«On my way»: Closed' })
  settle()
  await replayed
  expect(takeNotices()).toEqual(['«On my way»: Closed<br>«Me too»: Closed'])
  expect(useNetworkStore().storedRequests).toMatchObject([
    { state: 'refused' },
    { state: 'refused' },
  ])
  vi.useRealTimers()
})

test.each<[what: string, now: string, takesNewer: unknown, tries: number, drafts: string[]]>([
  ['are sent if the record hasn’t changed', '<p>Dear</p>', '', 2, []],
  ['overwrite newer ones if the user wants it', 'Hello', false, 2, []],
  ['are discarded if the user takes the newer ones', 'Hello', true, 0, []],
  ['are in their form again if the user doesn’t decide', 'Hello', undefined, 0, ['note/1']],
  ['are in a new form if their record is gone', '', '', 0, ['note/new']],
])('queued changes %s', async (_, text, takesNewer, tries, drafts) => {
  const scope = effectScope()
  const { draft, discard } = scope.run(() => useDraft('note/1', () => ({ text: 'Dear' })))!
  draft.value.text = 'Dear all'
  useNetworkStore().setStatus(false)
  const options = { draft: 'note/1', refetch: useNotes().read, ifGone: 'note/new' }
  await expect(sendQuery('set', useNotes().save, 'Dear all', options)).rejects.toThrow()
  discard()
  scope.stop()

  restartApp()
  signIn(1)
  useNetworkStore().setStatus(true)
  const asked = answerWith({
    'GET /api/v1/note': text ? { data: { text } } : { status: 404 },
    // The first try fails: the user isn’t asked again.
    'POST /api/v1/note': async () => ({ status: writes().length === 1 ? 500 : 200 }),
  })
  const writes = () => asked.filter(({ method }) => method === 'POST')
  const replayed = replayStoredRequests()
  if (text === 'Hello') {
    await vi.waitFor(() => expect(modalsStack).toHaveLength(1))
    void modalsStack.pop()!.listeners.closed(takesNewer)
  }
  await replayed
  await replayStoredRequests()
  expect(writes()).toHaveLength(tries)
  expect(['note/1', 'note/new'].filter((name) => draftNow(name))).toEqual(drafts)
  expect(waiting()).toEqual([])
})

test.each([
  ['accepted', { status: 200 }, []],
  ['refused', { status: 422 }, []],
  ['an error of the portal', { status: 500 }, []],
  ['an unreachable portal', { status: 503 }, ['a']],
  ['no answer', undefined, ['a']],
])(
  'a write with its own queue is queued until it is answered, and sent once: %s',
  async (_name, answer, left) => {
    let settle = () => {}
    const sent = new Promise<void>((resolve) => (settle = resolve))
    const asked = answerWith({ 'POST /api/v1/note': () => sent.then(() => answer!) })
    const write = sendQuery('post', useNotes().save, 'a', { isDurable: true }).catch(() => {})
    expect(waiting()).toEqual(['a'])
    await vi.waitFor(() => expect(asked).toHaveLength(1))
    settle()
    await write
    expect(waiting()).toEqual(left)
    answerWith({ 'POST /api/v1/note': {} })
    await replayStoredRequests()
    expect([asked.length, waiting()]).toEqual([1, []])
  },
)

test('a write with its own queue that fails while the app is hidden is sent again', async () => {
  answerWith({ 'POST /api/v1/note': { status: 503 } })
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await sendQuery('set', useNotes().save, 'a', { isDurable: true }).catch(() => {})
  hidden.mockRestore()
  const asked = answerWith({ 'POST /api/v1/note': {} })
  await replayStoredRequests()
  expect(asked).toHaveLength(1)
})

test('a draft whose sending fails several times is queued once', async () => {
  answerWith({})
  const options = { isAutosave: true }
  for (let tries = 0; tries < 2; tries++)
    await expect(sendQuery('set', useNotes().save, 'a', options)).rejects.toMatchObject({
      queued: true,
    })
  expect(waiting()).toEqual(['a'])
})

test('a write is queued if the code of the queue needs a reload', async () => {
  const request = () => Promise.reject(new ChunkLoadError())
  vi.stubGlobal('navigator', { locks: { request } })
  const sending = sendQuery('set', useNotes().save, 'a', { isDurable: true })
  await expect(sending).rejects.toMatchObject({ queued: true })
  vi.unstubAllGlobals()
  expect([waiting(), waitingPayloads(useNotes().save)]).toEqual([['a'], ['a']])
})

test('a form that changes while the queue is sending it is sent again', async () => {
  const save = () => sendQuery('set', useNotes().save, 'a', { isAutosave: true })
  useNetworkStore().setStatus(false)
  await save().catch(() => {})
  useNetworkStore().setStatus(true)
  let saved: Promise<unknown> | undefined
  const asked = answerWith({
    async 'POST /api/v1/note'() {
      saved ??= save()
      return {}
    },
  })
  await replayStoredRequests()
  await saved
  expect([asked.length, waiting()]).toEqual([2, []])
})

test('a write on its way at sign-out stays queued for its user; without a user nothing is queued', async () => {
  answerWith({ 'POST /api/v1/note': () => new Promise(() => {}) })
  void sendQuery('set', useNotes().save, 'a', { isDurable: true }).catch(() => {})
  expect(waiting()).toEqual(['a'])
  useAuthStore().$reset()
  void sendQuery('set', useNotes().save, 'b', { isDurable: true }).catch(() => {})
  expect(waiting()).toEqual(['a'])
})

test('a write of another user is deleted after 90 days', async () => {
  await writeOffline('old')
  useNetworkStore().storedRequests[0]!.time -= 91 * 864e5
  dropAbandonedRequests()
  expect(waiting()).toEqual(['old'])
  signIn(2)
  await writeOffline('new')
  dropAbandonedRequests()
  expect(waiting()).toEqual(['new'])
})

test('on a full phone copies make room for writes; without room the user is told', async () => {
  const useCopies = defineStore('copies', { persist: true, state: () => ({ list: '' }) })
  useCopies().list = 'x'.repeat(2000)
  await nextTick()
  reopenPersistence()
  const phone = localStorage
  const used = (but: string) =>
    Object.keys(phone).reduce((sum, key) => sum + (key === but ? 0 : phone.getItem(key)!.length), 0)
  let room = used('')
  const setItem = (key: string, text: string) => {
    if (used(key) + text.length > room) throw new Error('QuotaExceededError')
    phone.setItem(key, text)
  }
  vi.stubGlobal('localStorage', {
    ...phone,
    getItem: (key: string) => phone.getItem(key),
    removeItem: (key: string) => phone.removeItem(key),
    setItem,
  })
  const copies = () => phone.getItem('quorvane')!.length
  // A snapshot deletes no other copies.
  restartSnapshot('reports', () => 'y'.repeat(2000))
  dispatchEvent(new Event('pagehide'))
  expect(copies()).toBeGreaterThan(room / 2)
  await writeOffline('kept')
  expect(copies()).toBeLessThan(room / 2)
  room = used('')
  await expect(sendQuery('set', useNotes().save, 'b')).rejects.toMatchObject({ queued: false })

  // A message that can’t be stored is sent as long as the app is open.
  await sendInQueue('chat/5', useNotes().save, { text: 'c', files: [] })
  expect(toasts).toHaveBeenLastCalledWith(
    expect.objectContaining({ message: t('services.sendQuery.unkept') }),
  )
  useNetworkStore().setStatus(true)
  const asked = answerWith({ 'POST /api/v1/note': {} })
  await replayStoredRequests()
  expect(JSON.parse(asked.at(-1)!.data).text.text).toBe('c')
})

test.each<[what: string, cached: number[], newest: number[], writes: number]>([
  ['stands on top', [3, 2], [9, 3, 2], 1],
  ['stands there, though the newest one was deleted', [3, 2], [9, 2], 1],
  ['is the first', [], [9], 1],
  ['isn’t there; the same text is older', [9, 3], [9, 3], 2],
])(
  'a message without an answer is sent again only if it is missing: it %s',
  async (_, cached, newest, writes) => {
    const write = vi.fn(() => Promise.reject(new OfflineError('No answer', false)))
    const list = newest.map((id) => ({ id, text: 'a', author: { id: 1 } }))
    const send = () =>
      sendToList(
        { localId: 'x', text: 'a', files: [] },
        { cached, ends: async () => [list], write, take: () => {} },
      ).catch(() => {})
    await send()
    await send()
    expect(write).toHaveBeenCalledTimes(writes)
  },
)

test('a message without an answer isn’t sent again, though another window has found it in the list', async () => {
  const write = vi.fn(() => Promise.reject(new OfflineError('No answer', false)))
  const message = { localId: 'x', text: 'a', files: [] }
  const ends = [[{ id: 9, text: 'a', author: { id: 1 } }]]
  const send = () =>
    sendToList(message, { cached: [], ends: async () => ends, write, take: () => {} })
  await send().catch(() => {})
  const request = { id: 'x', query: message, action: 'notes/save', time: 1, owner: '', queue: '' }
  discardArrived([{ ...request, state: 'waiting' }], ends)
  await send()
  expect(write).toHaveBeenCalledTimes(1)
})
