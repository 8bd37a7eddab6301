import { expect, test } from 'vitest'
import { answerWith } from '@/test-portal'
import { useCommentsStore } from './store'

test('a comment is searched first on the page where it was listed, then on the others', async () => {
  const item = { model: 'news/news', id: 7 }
  const pages = [
    [31, 30],
    [21, 20],
    [11, 10],
  ]
  const requestedPages: number[] = []
  answerWith({
    async 'GET /api/v1/comment/list'({ params }) {
      const page = Number(Object(params).page ?? 1)
      requestedPages.push(page)
      const items = (pages[page - 1] ?? []).map((id) => ({ id, text: `${id}` }))
      return { data: { result: true, data: { items, pagination: { totalPages: pages.length } } } }
    },
  })
  const store = useCommentsStore()
  const find = async (id: number) => {
    requestedPages.length = 0
    const found = await store.getComment({ item, id }).catch(() => undefined)
    return [found?.id, ...requestedPages]
  }
  expect(await find(20)).toEqual([20, 1, 2])
  Object.assign(store.openThread(item).list, { items: pages.flat(), page: 3 })
  expect(await find(11)).toEqual([11, 3])
  // Two comments above it were deleted.
  pages.splice(0, 1)
  expect(await find(21)).toEqual([21, 2, 1])
  expect(await find(30)).toEqual([undefined, 1, 2])
})
