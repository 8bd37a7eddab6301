import { expect, test, vi } from 'vitest'
import { toggleLike } from './change-at-once'

const told = vi.hoisted(() => vi.fn(async () => undefined))
vi.mock('@/core/windows/toast', () => ({ showToast: told }))

test.each([
  ['both taken, the first late', [30, 0], []],
  ['both lost', [30, 0], [1, 2]],
  ['the first lost', [0, 30], [1]],
  ['the second lost', [0, 30], [2]],
])('after two quick taps the screen shows what the portal holds: %s', async (_, delays, lost) => {
  told.mockClear()
  let shown = { vote: 0, count: 5 }
  let held = 0
  let tries = 0
  const tap = () =>
    toggleLike({
      of: 'lesson/5/vote',
      votes: shown,
      show: (votes) => (shown = votes),
      async send(vote) {
        tries += 1
        const own = tries
        await new Promise((resolve) => setTimeout(resolve, delays[own - 1]))
        if (lost.includes(own)) throw new Error('Network Error')
        held = vote
      },
    })
  await Promise.all([tap(), tap()])
  expect(shown).toEqual({ vote: held, count: 5 + held })
  expect(told).toHaveBeenCalledTimes(lost.includes(2) ? 1 : 0)
})
