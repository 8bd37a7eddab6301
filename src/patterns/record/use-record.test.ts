import { effectScope, reactive } from 'vue'
import { expect, test } from 'vitest'
import { createMemoryHistory, createRouter } from 'vue-router'
import { setCurrentRouter } from '@/core/router/current'
import { trackNavigationState, useNavigationState, withState } from '@/core/router/navigation-state'
import { useSettingsStore } from '@/core/router/settings'
import { portalHttpClient } from '@/core/portal/http'
import { entityTable } from '@/core/store/entities'
import { answerWith } from '@/test-portal'
import { useRecord } from './use-record'

test('a record that a link names by a code is found by its id, also when it is loaded again', async () => {
  const known: Record<string, { id: number; title: string }> = reactive({})
  const asked: unknown[] = []
  const { record, refresh } = effectScope().run(() =>
    useRecord({
      id: 'zg0d7r',
      find: (id) => known[id],
      async load(id) {
        asked.push(id)
        return (known[15] = { id: 15, title: `Read ${asked.length}` })
      },
    }),
  )!
  expect(record.value).toBeUndefined()
  await refresh()
  expect(record.value).toEqual({ id: 15, title: 'Read 2' })
  expect(asked).toEqual(['zg0d7r', 'zg0d7r'])
})

test('a record that the portal no longer has leaves its table; after another failure it stays', async () => {
  const notes = entityTable<{ id: number; title: string }>('notes', () => ({ title: '' }))
  notes.put([
    { id: 1, title: 'Gone' },
    { id: 2, title: 'There' },
  ])
  for (const [id, status] of [
    [1, 404],
    [2, 500],
  ] as const) {
    answerWith({ 'GET /note': { status } })
    const load = () => portalHttpClient.get<{ id: number }>('/note').then(({ data }) => data)
    effectScope().run(() => useRecord({ id, table: notes, load }))
    await new Promise((resolve) => setTimeout(resolve))
  }
  expect(notes.all().map(({ title }) => title)).toEqual(['There'])
})

test('a code in the address is replaced by the record’s id, without losing the rest, and only while its page is open', async () => {
  const page = { render: () => null }
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [
      { path: '/lesson/:id', component: page, name: 'lesson' },
      { path: '/test/:id', component: page, name: 'test' },
    ],
  })
  setCurrentRouter(router)
  trackNavigationState(router)
  const address = () => router.currentRoute.value
  const turn = () => new Promise((resolve) => setTimeout(resolve))
  const answers: ((record: { id: number }) => void)[] = []
  const openLesson = () =>
    effectScope().run(() =>
      useRecord({
        id: String(address().params.id),
        param: 'id',
        find: () => undefined,
        load: () => new Promise<{ id: number }>((resolve) => answers.push(resolve)),
      }),
    )
  const pageKey = useSettingsStore().reloadRouterViewKey

  await router.push(withState('/lesson/zg0d7r?contextId=3#part', { isOpenComments: true }))
  openLesson()
  answers[0]!({ id: 15 })
  await turn()
  expect(address().fullPath).toBe('/lesson/15?contextId=3#part')
  expect(useNavigationState().value.isOpenComments).toBe(true)
  expect(useSettingsStore().reloadRouterViewKey, 'the page is not built twice').toBe(pageKey)

  await router.push('/lesson/zg0d7r')
  openLesson()
  await router.push('/test/zg0d7r')
  answers[1]!({ id: 15 })
  await turn()
  expect(address().fullPath).toBe('/test/zg0d7r')
})
