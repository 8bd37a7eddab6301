import { expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { ListRow } from './ListRow'
import { addPage, emptyList, rowsOfPeople } from './paged'

test('a broken row leaves the others in place, and rows without an id are left out', () => {
  const rows = [
    { user: { id: 1, name: 'Анна' } },
    { user: null },
    { user: { id: 3, name: 'Илья' } },
  ]
  const page = document.createElement('div')
  const app = createApp({ render: () => rows.map((row) => h(ListRow, () => row.user!.name)) })
  const failed = vi.fn<(error: unknown) => void>()
  app.config.errorHandler = failed
  app.mount(page)
  expect([page.textContent, failed.mock.calls.length]).toEqual(['АннаИлья', 1])

  expect(rowsOfPeople(rows as { user: { id: number } }[]).map(({ id }) => id)).toEqual([1, 3])
  const list = emptyList<{ id: number | null }>()
  addPage(list, 1, { items: [{ id: 1 }, { id: null }, { id: 0 }], hasMore: false })
  expect(list.items).toEqual([{ id: 1 }, { id: 0 }])
})
