import { computed, effectScope, nextTick, reactive } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '@/core/failure'
import { useNetworkStore } from '@/core/offline/network'
import { toasts } from '@/core/windows/toast'
import { emptyList, type Page } from '@/patterns/lists/paged'
import { usePagedList } from '@/patterns/lists/use-paged-list'
import { useSearch } from './use-search'

beforeEach(() => vi.useFakeTimers())
afterEach(() => vi.useRealTimers())

/** A search whose answers the test gives when it likes. */
function field(minLength = 2) {
  const asked: { term: string; answer: (names: string[]) => void; fail: () => void }[] = []
  const search = (term: string) =>
    new Promise<string[]>((answer, reject) => {
      asked.push({ term, answer, fail: () => reject(new Failure('lost')) })
    })
  const scope = effectScope()
  return { asked, scope, ...scope.run(() => useSearch({ search, minLength }))! }
}

test('searches after a pause in typing, and only the newest text counts', async () => {
  const { text, items, isSearching, asked } = field()
  for (const typed of ['а', 'ан', 'анн']) {
    text.value = typed
    await vi.advanceTimersByTimeAsync(200)
  }
  expect([asked.length, isSearching.value]).toEqual([0, true])
  await vi.advanceTimersByTimeAsync(100)
  text.value = 'анна '
  asked[0]!.answer(['Антон'])
  await vi.advanceTimersByTimeAsync(300)
  expect([items.value, isSearching.value]).toEqual([[], true])
  asked[1]!.answer(['Анна'])
  await vi.advanceTimersByTimeAsync(0)
  text.value = 'анна'
  await vi.advanceTimersByTimeAsync(300)
  expect([items.value, isSearching.value]).toEqual([['Анна'], false])
  expect(asked.map(({ term }) => term)).toEqual(['анн', 'анна'])
})

test('a short text searches nothing and cancels the running search', async () => {
  const { text, items, isSearching, isEmpty, asked } = field()
  text.value = 'анна'
  await vi.advanceTimersByTimeAsync(300)
  text.value = 'а'
  asked[0]!.answer(['Анна'])
  await vi.advanceTimersByTimeAsync(300)
  expect([asked.length, items.value, isSearching.value, isEmpty.value]).toEqual([
    1,
    [],
    false,
    false,
  ])
})

test('an empty result is no failure, and a failure ends the loading', async () => {
  const { text, isSearching, isEmpty, asked } = field()
  text.value = 'йцукен'
  await vi.advanceTimersByTimeAsync(300)
  expect(isEmpty.value).toBe(false)
  asked[0]!.answer([])
  await vi.advanceTimersByTimeAsync(0)
  expect(isEmpty.value).toBe(true)
  text.value = 'анна'
  await vi.advanceTimersByTimeAsync(300)
  asked[1]!.fail()
  await vi.advanceTimersByTimeAsync(0)
  expect([isSearching.value, isEmpty.value, toasts.length]).toEqual([false, false, 1])
  // It is repeated by itself without another message.
  toasts[0]!.dismiss()
  useNetworkStore().returns += 1
  await vi.advanceTimersByTimeAsync(300)
  asked[2]!.fail()
  await vi.advanceTimersByTimeAsync(0)
  expect(toasts).toHaveLength(0)
})

test('a paged list has its own pages for each text and the store’s without one', async () => {
  const store = reactive({ notes: emptyList<number>() })
  const load = vi.fn((page: number): Promise<Page<number>> => {
    return Promise.resolve({ items: [page * 10], hasMore: true })
  })
  const { text, list } = effectScope().run(() => {
    const search = useSearch()
    const shown = computed(() => (search.term.value ? reactive(emptyList<number>()) : store.notes))
    return { ...search, list: usePagedList({ list: shown, load, keeps: true }) }
  })!
  await vi.advanceTimersByTimeAsync(0)
  text.value = 'смена'
  await vi.advanceTimersByTimeAsync(300)
  await list.loadMore()
  expect(list.items).toEqual([10, 20])
  text.value = ''
  await nextTick()
  expect([list.items, load.mock.calls.length]).toEqual([[10], 3])
})
