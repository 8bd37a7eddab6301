import { defineStore } from 'pinia'
import { nextTick } from 'vue'
import { expect, test, vi } from 'vitest'
import { expectFirstRender, finishFirstRender } from '@/core/first-render'
import { answerWith } from '@/test-portal'
import { restartApp } from '@/test-setup'
import { restartSnapshot } from '@/core/offline/restart-snapshot'
import { useAuthStore } from '@/core/session/auth'
import { changeLanguage } from '@/core/session/language'
import { entityTable } from './entities'
import { emptyStores, isStoreInUse } from './lifetime'
import { clearPersisted, snapshots } from './persistence'

const useWhole = defineStore('whole', {
  persist: true,
  scope: 'session',
  state: () => ({ list: [1, 2, 3], deep: { kept: 'a', added: 'new' }, name: '' }),
})
const usePartial = defineStore('partial', {
  persist: ['cache'],
  state: () => ({ cache: {} as Record<string, string>, fresh: 0 }),
})

/** As when the app is hidden. */
async function saved() {
  await nextTick()
  dispatchEvent(new Event('pagehide'))
}

test('persisted fields are there after a restart, others aren’t', async () => {
  const store = useWhole()
  store.$patch({ list: [9], name: 'Бишкек, өлкө' })
  store.deep.kept = 'b'
  usePartial().$patch({ cache: { a: '1' }, fresh: 5 })
  await saved()

  restartApp()
  expect(useWhole().$state).toEqual({
    list: [9],
    deep: { kept: 'b', added: 'new' },
    name: 'Бишкек, өлкө',
  })
  expect(usePartial().$state).toEqual({ cache: { a: '1' }, fresh: 0 })
})

test('an object or list that was saved with another type is ignored', async () => {
  const store = useWhole()
  Object.assign(store, { list: null, deep: null, name: 'x' })
  await saved()
  restartApp()
  expect(useWhole()).toMatchObject({
    list: [1, 2, 3],
    deep: { kept: 'a', added: 'new' },
    name: 'x',
  })
})

test('the state of a store that wasn’t used since the start stays', async () => {
  usePartial().cache = { a: '1' }
  await saved()
  restartApp()
  useWhole().name = 'x'
  await saved()
  restartApp()
  expect(usePartial().cache).toEqual({ a: '1' })
})

test('several changes are written once; a full storage throws no error', async () => {
  const store = useWhole()
  const setItem = vi.fn(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  vi.stubGlobal('localStorage', { setItem })
  store.name = 'a'
  store.name = 'b'
  usePartial().cache = { b: '2' }
  await saved()
  expect(setItem).toHaveBeenCalledTimes(1)
  usePartial().fresh += 1
  await saved()
  expect(setItem).toHaveBeenCalledTimes(1)
  expect(store.name).toBe('b')
})

test('on a full phone copies are deleted, the session isn’t', async () => {
  const phone = localStorage
  vi.stubGlobal('localStorage', {
    ...phone,
    getItem: (key: string) => phone.getItem(key),
    setItem(key: string, text: string) {
      if (text.length > 1000) throw new DOMException('full', 'QuotaExceededError')
      phone.setItem(key, text)
    },
  })
  for (const name of ['news', 'blogs']) {
    const useCopies = defineStore(name, { persist: true, state: () => ({ list: '' }) })
    useCopies().list = 'x'.repeat(2000)
  }
  useWhole().name = 'Anna'
  await saved()
  expect(atob(phone.getItem('quorvane')!)).toContain('Anna')
})

test('a change while the app is hidden is written at once', async () => {
  vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  useWhole().name = 'late'
  await nextTick()
  expect(atob(localStorage.getItem('quorvane')!)).toContain('late')
})

test('changes before the first render are saved, and those after it', async () => {
  expectFirstRender(false)
  const store = useWhole()
  store.name = 'early'
  await saved()
  restartApp()
  expect(useWhole().name).toBe('early')

  await finishFirstRender()
  useWhole().deep.kept = 'later'
  await saved()
  restartApp()
  expect(useWhole().deep.kept).toBe('later')
})

test('the end of a session deletes its state at once', async () => {
  useWhole().name = 'mine'
  await saved()
  emptyStores('session')
  clearPersisted(isStoreInUse)
  await nextTick()
  expect(atob(localStorage.getItem('quorvane')!)).not.toContain('mine')
})

test('browser windows share one record and one session', async () => {
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  const otherWrites = (record: object) => {
    localStorage.setItem('quorvane', btoa(JSON.stringify(record)))
    dispatchEvent(new StorageEvent('storage', { key: 'quorvane' }))
  }
  otherWrites({ auth: { token: 'a' } })
  reload.mockClear()
  otherWrites({ auth: { token: 'a' }, partial: { cache: { theirs: '1' } } })
  useWhole().name = 'ours'
  await saved()
  expect(JSON.parse(atob(localStorage.getItem('quorvane')!))).toMatchObject({
    partial: { cache: { theirs: '1' } },
    whole: { name: 'ours' },
  })
  expect(reload).not.toHaveBeenCalled()
  otherWrites({ auth: { token: '' } })
  expect(reload).toHaveBeenCalledOnce()
})

test('a cached page neither shows nor writes the data of a user who has signed out', async () => {
  const reload = vi.spyOn(location, 'reload').mockReturnValue()
  const comeBack = () => dispatchEvent(Object.assign(new Event('pageshow'), { persisted: true }))
  useWhole().name = 'mine'
  await saved()
  comeBack()
  expect(reload).not.toHaveBeenCalled()
  const theirs = btoa(JSON.stringify({ auth: { token: 'theirs' } }))
  localStorage.setItem('quorvane', theirs)
  comeBack()
  expect(reload).toHaveBeenCalledOnce()
  expect(document.documentElement.checkVisibility()).toBe(false)
  useWhole().name = 'still mine'
  useAuthStore().userId = 1
  restartSnapshot('reports', () => 'mine')
  await saved()
  expect(snapshots.all()).toEqual([])
  expect(localStorage.getItem('quorvane')).toBe(theirs)
})

test('a damaged record is ignored', () => {
  localStorage.setItem('quorvane', 'not base64 at all')
  restartApp()
  expect(useWhole().list).toEqual([1, 2, 3])
})

test('a change of language resets only stores without a scope', () => {
  useWhole().name = 'mine'
  usePartial().fresh = 3
  emptyStores('language')
  expect([useWhole().name, usePartial().fresh]).toEqual(['mine', 0])
  emptyStores('session')
  expect(useWhole().name).toBe('')
})

test('a change of language also deletes the state of stores that weren’t used since the start', async () => {
  const auth = { token: 'secret', userId: 7 }
  localStorage.setItem('quorvane', btoa(JSON.stringify({ auth, unused: { home: [5] } })))
  restartApp()
  answerWith({})
  await changeLanguage('ru')
  await saved()
  const record = JSON.parse(atob(localStorage.getItem('quorvane')!))
  expect([record.auth.userId, record.unused]).toEqual([7, undefined])
})

test('entities keep fields that an answer lacks', () => {
  interface Person {
    id: number | string | null
    name: string
    score: number
  }
  const people = entityTable<Person>('people', () => ({ name: '', score: 0 }))
  people.put([{ id: 5, name: 'Анна', score: 3 }, { id: 6 }])
  people.put({ id: '5', score: undefined, name: 'Аня' })
  expect(people.get(5)).toEqual({ id: 5, name: 'Аня', score: 3 })
  expect(people.get('6')).toEqual({ id: 6, name: '', score: 0 })
  expect(people.all()).toHaveLength(2)
})

test('null in place of a list or object becomes an empty one', () => {
  interface Article {
    id: number
    tags: string[] | null
    category: object | null
    deadline: number | null
  }
  const articles = entityTable<Article>('articles', () => ({
    tags: [],
    category: {},
    deadline: null,
  }))
  articles.put({ id: 1, tags: ['a'], category: { title: 'b' }, deadline: 5 })
  articles.put({ id: 1, tags: null, deadline: null })
  expect(articles.get(1)).toEqual({ id: 1, tags: [], category: { title: 'b' }, deadline: null })
})
