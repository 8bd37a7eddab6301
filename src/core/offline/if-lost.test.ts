import { beforeEach, expect, test } from 'vitest'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { lookFor, lookIn } from './if-lost'
import { OfflineError } from './offline-error'
import { hasSameWords } from './same-words'

beforeEach(() => useAuthStore().$patch({ token: 'secret', userId: 1 }))

test.each<[what: string, before: number[], after: number[], found?: number]>([
  ['stands above the others', [3, 2, 1], [9, 3, 2], 9],
  ['stands below them, where nothing has gone', [1, 2], [1, 2, 9], 9],
  ['is the first', [], [9], 9],
  ['isn’t there; an older one has moved up in place of one that was deleted', [4, 3, 2], [4, 2, 9]],
])('what got no answer %s', async (_, before, after, found) => {
  const lists = [before, after]
  const ifLost = lookIn({
    newest: async () => lists.shift()!.map((id) => ({ id })),
    isIt: ({ id }) => id === 9,
    answer: (one) => one,
  })
  const request = { method: 'POST', url: '/note', headers: {}, data: 'Thanks' } as const
  const sent = ifLost(() => Promise.reject(new OfflineError('No answer', false)), request)
  expect(await sent.catch(() => undefined)).toEqual(found && { id: found })
})

test('what got no answer is found when it is sent again; changed since, it goes out', async () => {
  usePlatformStore().baseUrl = 'https://portal.example'
  let found: string | undefined
  const ifLost = lookFor<string>(async () => found, { name: 'post/new' })
  const post = (data: string, isLost = false) =>
    ifLost(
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

test('words are the same however the portal has written them down', () => {
  const written = '<p>Спасибо, @id5 (Анна Соколова) !</p>'
  const told = '<p>Спасибо, <a href="/profile/5">Анна Соколова</a> !</p>'
  expect(hasSameWords(told, written)).toBe(true)
  expect(hasSameWords(told, '<p>Спасибо, @id7 (Илья Воронцов) !</p>')).toBe(false)
})
