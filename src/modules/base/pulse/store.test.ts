import { expect, test } from 'vitest'
import { answerWith } from '@/test-portal'
import { pulsePosts } from './post'
import { usePulseStore } from './store'

const page = (currentPage: number, ...items: object[]) => ({
  data: { items, pagination: { currentPage, totalPages: 3 }, havePinAccess: true },
})

test('later pages keep the pinned post; an answer for an older filter is ignored', async () => {
  const store = usePulseStore()
  answerWith({ 'GET /api/v1/pulse': page(1, { id: 1 }, { id: 2, pinned: true }) })
  await store.getPulse()
  answerWith({ 'GET /api/v1/pulse': page(2, { id: 3 }) })
  await store.getPulse(2)
  expect(store.pinnedPost).toBe(2)

  let answer = () => {}
  const late = new Promise<void>((resolve) => (answer = resolve))
  answerWith({
    'GET /api/v1/pulse': async () => {
      await late
      return page(1, { id: 4, pinned: true })
    },
  })
  const older = store.getPulse()
  store.applyFilter({ tags: [{ id: 7, name: 'свет' }], authors: [] })
  answer()
  await older
  expect(store.pinnedPost).toBeNull()
})

test('fields missing in a later answer keep their values', async () => {
  const store = usePulseStore()
  const post = { id: 5, text: '<p>Ёлка</p>', comments: 3, votes: { count: 1, vote: 0 } }
  answerWith({
    'GET /api/v1/pulse': page(1, post),
    'POST /api/v1/pulse/5/pin': { data: { post: { id: 5 } } },
  })
  await store.getPulse()
  await store.pinPulse(5)
  expect(pulsePosts.get(5)).toMatchObject({ text: '<p>Ёлка</p>', pinned: true, editable: true })
  expect(pulsePosts.get(5)?.comments.count).toBe(3)
})
