import { beforeEach, expect, test } from 'vitest'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { checkSaved } from './if-unanswered'
import { endsOf, findSent, checkSavedInList } from './check-saved-in-list'
import { OfflineError } from './offline-error'
import { hasSameWords } from './same-words'

beforeEach(() => useAuthStore().$patch({ token: 'secret', userId: 1 }))

test.each<[what: string, before: number[], after: number[], isFound: boolean]>([
  ['is the first', [], [9], true],
  ['stands on top of many pages', [7, 6, 5, 4, 3], [9, 7, 6, 5, 4, 3], true],
  ['stands at their end', [1, 2, 3, 4, 5], [1, 2, 3, 4, 5, 9], true],
  ['is the first of the last page', [1, 2, 3, 4], [1, 2, 3, 4, 9], true],
  ['stands on the only page, from which one was deleted', [1, 2], [1, 9], true],
  ['was not saved; an older one moved up', [8, 7, 9, 6, 5], [8, 9, 6, 5], false],
  ['was not saved; an older one moved down', [8, 7, 6, 9, 5], [10, 8, 7, 6, 9, 5], false],
])('an item whose answer got lost %s', async (_, before, after, isFound) => {
  let all = before
  const ifUnanswered = checkSavedInList<{ id: number }, object>({
    list: async (page) => ({
      items: all.slice(2 * page - 2, 2 * page).map((id) => ({ id })),
      pagination: { totalPages: Math.ceil(all.length / 2) },
    }),
    isSame: ({ id }) => id === 9,
    answer: (one) => one,
  })
  const send = () => {
    all = after
    return Promise.reject(new OfflineError('No answer', false))
  }
  const request = { method: 'POST', url: '/note', headers: {}, data: 'Thanks' } as const
  const sent = await ifUnanswered(send, request).catch(() => undefined)
  expect(sent).toEqual(isFound ? { id: 9 } : undefined)
})

test('in a list with the most liked first a new item is found between the ends, an older one with the same text isn’t', async () => {
  const days = [30, 10, 20, 9, 8, 7, 6, 5, 4]
  const list = async (page: number) => ({
    items: days
      .map((ago, id) => ({
        id,
        created: new Date(Date.now() - ago * 24 * 60 * 60_000).toISOString(),
      }))
      .slice(3 * page - 3, 3 * page),
    pagination: { totalPages: 3 },
  })
  const find = () => findSent(list, [0, 1, 2, 6, 7, 8], () => true, Date.now())
  expect(await find()).toBeUndefined()
  days[4] = 0
  expect(await find()).toMatchObject({ id: 4 })
})

test.each([
  ['the newest first', [5, 4, 3, 2, 1], [1]],
  ['the oldest first', [1, 2, 3, 4, 5], [1, 3]],
  ['no order', [3, 3, 5, 1, 2], [1, 3]],
])('reads only the pages on which new items may stand: %s', async (_, dates, read) => {
  const asked: number[] = []
  await endsOf(async (page) => {
    asked.push(page)
    const items = dates.slice(2 * page - 2, 2 * page)
    return {
      items: items.map((publicationDate) => ({ publicationDate })),
      pagination: { totalPages: 3 },
    }
  })
  expect(asked).toEqual(read)
})

test('a write without an answer is found when it is sent again, and sent if its content has changed', async () => {
  usePlatformStore().baseUrl = 'https://portal.example'
  let found: string | undefined
  const ifUnanswered = checkSaved<string>(async () => found, { name: 'post/new' })
  const post = (data: string, isLost = false) =>
    ifUnanswered(
      async () => {
        if (isLost) throw new OfflineError('No answer', false)
        return {
          data: `new: ${data}`,
          status: 200,
          config: { method: 'POST', url: '', headers: {} },
        }
      },
      { method: 'POST', url: '/post', headers: {}, data },
    )
  for (const [next, answer] of [
    ['Lamps', 'there'],
    ['Lamps, mended', 'new: Lamps, mended'],
  ] as const) {
    found = undefined
    await expect(post('Lamps', true)).rejects.toThrow()
    found = 'there'
    expect(await post(next)).toBe(answer)
  }
})

test('texts have the same words whatever markup the portal has added', () => {
  const written = '<p>Спасибо, @id5 (Анна Соколова) !</p>'
  const told = '<p>Спасибо, <a href="/profile/5">Анна Соколова</a> !</p>'
  expect(hasSameWords(told, written)).toBe(true)
  expect(hasSameWords(told, '<p>Спасибо, @id7 (Илья Воронцов) !</p>')).toBe(false)
})
