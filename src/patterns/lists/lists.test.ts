import { effectScope, nextTick, reactive, ref } from 'vue'
import { afterEach, expect, test, vi } from 'vitest'
import { Failure } from '@/core/failure'
import { useNetworkStore } from '@/core/offline/network'
import { OfflineError } from '@/core/offline/offline-error'
import { apiError, setApiError } from '@/core/portal/api-error'
import { markOutdatedReads } from '@/core/portal/outdated-reads'
import { refreshTimes } from '@/core/texts'
import { addPage, deletions, emptyList, type Page, type Paged } from './paged'
import { usePagedList } from './use-paged-list'

interface Asked {
  page: number
  tab: string
  answer: (page: Page<{ id: number }>) => Promise<void>
  fail: (error: unknown) => Promise<void>
}

/** A screen with two tabs over a portal whose answers the test gives when it likes. */
function screen({ keeps = false } = {}) {
  const tabs = reactive<Record<string, Paged<{ id: number }>>>({ a: emptyList(), b: emptyList() })
  const tab = ref('a')
  const asked: Asked[] = []
  const settle = () => new Promise<void>((resolve) => setTimeout(resolve))
  const load = (page: number) =>
    new Promise<Page<{ id: number }>>((resolve, reject) => {
      asked.push({
        page,
        tab: tab.value,
        answer: (value) => (resolve(value), settle()),
        fail: (error) => (reject(error), settle()),
      })
    })
  const scope = effectScope()
  const list = scope.run(() => usePagedList({ list: () => tabs[tab.value]!, load, keeps }))!
  return { tabs, tab, asked, list, scope }
}
const page = (ids: number[], hasMore = true) => ({ items: ids.map((id) => ({ id })), hasMore })
const ids = (list: { items: readonly { id: number }[] }) => list.items.map(({ id }) => id)

afterEach(() => setApiError(null))

test('pages follow one another, each record once, until the portal has no more', async () => {
  const { list, asked } = screen()
  void list.loadMore()
  expect(asked).toHaveLength(1)
  await asked[0]!.answer(page([1, 2]))
  void list.loadMore()
  void list.loadMore()
  expect(asked.map((call) => call.page)).toEqual([1, 2])
  await asked[1]!.answer(page([2, 3], false))
  expect([ids(list), list.hasMore, list.isLoading]).toEqual([[1, 2, 3], false, false])
  void list.refresh()
  await asked[2]!.answer(page([4]))
  expect(ids(list)).toEqual([4])
})

test('a portal that always promises another page is asked for ten without new items at most', async () => {
  const { list, asked } = screen()
  await asked[0]!.answer(page([1]))
  void list.loadMore()
  // A page without anything new asks for the next.
  for (let at = 1; at < asked.length; at += 1) await asked[at]!.answer(page(at % 2 ? [] : [1]))
  expect([ids(list), list.hasMore, list.isLoading]).toEqual([[1], false, false])
  expect(asked).toHaveLength(11)
})

test('renewing a list keeps its items in view and loads as many pages as before', async () => {
  const { list, asked } = screen()
  await asked[0]!.answer(page([1, 2]))
  void list.loadMore()
  await asked[1]!.answer(page([3, 4]))
  void list.renew()
  await asked[2]!.answer(page([9, 1]))
  expect([ids(list), asked[3]!.page]).toEqual([[1, 2, 3, 4], 2])
  await asked[3]!.answer(page([2, 3]))
  expect([ids(list), asked.length, list.hasMore]).toEqual([[9, 1, 2, 3], 4, true])
})

test('an item that is deleted while its list reloads doesn’t come back', async () => {
  const { list, asked, tabs } = screen()
  await asked[0]!.answer(page([1, 2], false))
  void list.renew()
  tabs.a!.items = [{ id: 2 }]
  deletions.value += 1
  await nextTick()
  await asked[1]!.answer(page([1, 2], false))
  expect(ids(list)).toEqual([2])
  await asked[2]!.answer(page([2, 3], false))
  expect(ids(list)).toEqual([2, 3])
})

test('a known list is renewed when its tab is shown or the app returns, one that `keeps` only after a while or a write', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  for (const keeps of [false, true]) {
    const { asked, tab, tabs } = screen({ keeps })
    await asked[0]!.answer(page([1], false))
    tab.value = 'b'
    await nextTick()
    await asked[1]!.answer(page([2], false))
    vi.advanceTimersByTime(5000)
    tab.value = 'a'
    await nextTick()
    expect(asked.length, 'back on the first tab').toBe(keeps ? 2 : 3)
    await asked[2]?.answer(page([3, 1], false))
    vi.advanceTimersByTime(5000)
    markOutdatedReads({ method: 'POST', url: '/api/v1/note', headers: {} })
    for (const shown of ['b', 'a']) {
      tab.value = shown
      await nextTick()
      await asked.at(-1)!.answer(page([3, 1], false))
    }
    expect(asked.length, 'after a write').toBe(keeps ? 4 : 5)
    const known = asked.length
    refreshTimes()
    await nextTick()
    expect(asked.length, 'the app was only put away for a moment').toBe(known)
    vi.advanceTimersByTime(3_600_000)
    refreshTimes()
    await nextTick()
    await asked[known]!.answer(page([4, 1], false))
    expect(ids(tabs.a!)).toEqual([4, 1])
  }
  vi.useRealTimers()
})

test('a list that came with another answer isn’t loaded again; the next visit renews it, also when empty', () => {
  const list = emptyList<{ id: number }>()
  addPage(list, 1, page([], false))
  const load = vi.fn(async () => page([], false))
  const open = () => effectScope().run(() => usePagedList({ list, load }))
  open()
  expect(load).not.toHaveBeenCalled()
  open()
  expect(load).toHaveBeenCalledOnce()
})

test('a long list is renewed by its first pages, the others follow when they are shown', async () => {
  const { list, asked } = screen()
  await asked[0]!.answer(page([1, 2]))
  for (const more of [
    [3, 4],
    [5, 6],
    [7, 8],
    [9, 10],
  ]) {
    void list.loadMore()
    await asked.at(-1)!.answer(page(more))
  }
  void list.renew()
  // 11 is new, 9 has come up, 2 is gone.
  for (const fresh of [
    [11, 9],
    [1, 3],
    [4, 5],
  ])
    await asked.at(-1)!.answer(page(fresh))
  expect([ids(list), asked.length]).toEqual([[11, 9, 1, 3, 4, 5, 6, 7, 8, 10], 8])
  // Later pages are reloaded when they are shown.
  for (const row of [0, 6, 7]) list.itemNear(row)
  await asked.at(-1)!.answer(page([6, 7]))
  expect([asked.length, asked.at(-1)!.page]).toEqual([9, 4])
  void list.loadMore()
  expect(asked.at(-1)!.page).toBe(6)
})

test('the last page of a long list, however short, is reloaded when it is shown', async () => {
  const { list, asked } = screen()
  const pages = [[1, 2], [3, 4], [5, 6], [7, 8], [9]]
  const answer = (n: number) => asked.at(-1)!.answer(page(pages[n]!, n < 4))
  await answer(0)
  for (const n of [1, 2, 3, 4]) {
    void list.loadMore()
    await answer(n)
  }
  void list.renew()
  for (const n of [0, 1, 2]) await answer(n)
  list.itemNear(8)
  expect(asked.at(-1)!.page).toBe(5)
  // It ends with what has come meanwhile where a portal begins with the oldest.
  await asked.at(-1)!.answer(page([9, 10]))
  expect([ids(list).slice(-2), list.hasMore]).toEqual([[9, 10], true])
})

test('a late answer to the former tab is dropped, and the new tab loads', async () => {
  const { list, asked, tab, tabs } = screen()
  tab.value = 'b'
  await nextTick()
  await asked[1]!.answer(page([7]))
  await asked[0]!.answer(page([1]))
  expect([ids(tabs.a!), ids(tabs.b!), list.isLoading]).toEqual([[], [7], false])
})

test('another order is loaded although the load of the former one is running or has failed', async () => {
  const { list, asked, tabs } = screen()
  await nextTick()
  tabs.a = emptyList()
  await nextTick()
  await asked[0]!.fail(new Failure('late'))
  await asked[1]!.answer(page([1]))
  void list.loadMore()
  await asked[2]!.fail(new Failure('lost'))
  tabs.a = emptyList()
  expect([list.hasFailed, list.isLoading, list.isLoaded]).toEqual([false, false, false])
  expect(apiError.showErrorPage).toBe(false)
})

test('a list that failed without a network is loaded when there is one', async () => {
  const { list, asked } = screen()
  useNetworkStore().setStatus(false)
  await asked[0]!.fail(new OfflineError('no network', false))
  expect(list.isUnreachable).toBe(true)
  useNetworkStore().setStatus(true)
  await nextTick()
  await asked[1]!.answer(page([1]))
  expect(ids(list)).toEqual([1])
})

test('a failed next page keeps the list and is requested again by the button only', async () => {
  const { list, asked } = screen()
  await asked[0]!.answer(page([1]))
  void list.loadMore()
  await asked[1]!.fail(new Failure('lost'))
  void list.loadMore()
  expect([asked.length, ids(list), list.isLoading, apiError.showErrorPage]).toEqual([
    2,
    [1],
    false,
    false,
  ])
  void list.retry()
  expect(asked).toHaveLength(3)
})

test('a tab that fails after the user has left it shows no error, and loads again when it is shown', async () => {
  const isShown = ref(true)
  const load = vi.fn(async (): Promise<Page<{ id: number }>> => Promise.reject(new Failure('late')))
  const list = effectScope().run(() =>
    usePagedList({ list: ref(emptyList<{ id: number }>()), load, isShown: () => isShown.value }),
  )!
  isShown.value = false
  await nextTick()
  await vi.waitFor(() => expect(list.hasFailed).toBe(true))
  expect(apiError.isActive).toBe(false)

  load.mockResolvedValue(page([1], false))
  isShown.value = true
  await vi.waitFor(() => expect(ids(list)).toEqual([1]))
})

test('a failed first page shows the error page, but not without a network or after its page was left', async () => {
  const first = screen()
  await first.asked[0]!.fail(new OfflineError('no network', false))
  expect(apiError.isActive).toBe(false)
  void first.list.refresh()
  first.scope.stop()
  await first.asked[1]!.fail(new Failure('late'))
  expect(apiError.isActive).toBe(false)

  const second = screen()
  await second.asked[0]!.fail(new Failure('broken'))
  expect(apiError.showErrorPage).toBe(true)
})
