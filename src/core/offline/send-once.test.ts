import { beforeEach, expect, test, vi } from 'vitest'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { OfflineError } from './offline-error'
import { sendOnce } from './send-once'

const lost = new OfflineError('No answer', false)
const portal = { notes: [] as string[] }
/** Results of the next writes and reads; without an entry they succeed. */
let troubles: ('answer lost' | 'answer empty' | 'refused' | 'unreachable')[]

const write = vi.fn(async (text: string) => {
  const trouble = troubles.shift()
  if (trouble === 'refused') throw new Error('No')
  portal.notes.push(text)
  if (trouble === 'answer lost') throw lost
  return trouble === 'answer empty' ? null : text
})
const save = (text: string, send = sendOnce) =>
  send('note/1', {
    content: { text },
    before: () => portal.notes.length,
    write: () => write(text),
    async find(before) {
      if (troubles[0] === 'unreachable') throw (troubles.shift(), lost)
      return portal.notes.slice(before).find((one) => one === text)
    },
  })

beforeEach(() => {
  usePlatformStore().baseUrl = 'https://portal.example'
  useAuthStore().$patch({ token: 'secret', userId: 1 })
  portal.notes = ['Same']
  troubles = []
})

test('a write whose answer got lost is found at once, or before it is sent again', async () => {
  troubles = ['answer lost']
  expect(await save('Same')).toBe('Same')
  troubles = ['answer lost', 'unreachable']
  await expect(save('Other')).rejects.toBe(lost)
  // The next morning.
  vi.setSystemTime(Date.now() + 12 * 60 * 60_000)
  expect(await save('Other')).toBe('Other')
  vi.useRealTimers()
  troubles = ['answer empty']
  expect(await save('Third')).toBe('Third')
  troubles = ['answer empty', 'unreachable']
  await expect(save('Last')).rejects.toThrow('without its record')
  expect(await save('Last')).toBe('Last')
  expect(portal.notes).toEqual(['Same', 'Same', 'Other', 'Third', 'Last'])
})

test('a write that a slow portal saves only after a restart of the app isn’t sent again', async () => {
  vi.useFakeTimers()
  write.mockImplementationOnce(
    (text) => new Promise(() => setTimeout(() => portal.notes.push(text), 3000)),
  )
  void save('Late')
  await vi.advanceTimersByTimeAsync(1000)
  vi.resetModules()
  const { sendOnce: begunAnew } = await import('./send-once')
  const again = save('Late', begunAnew)
  await vi.advanceTimersByTimeAsync(5000)
  expect(await again).toBe('Late')
  expect(portal.notes).toEqual(['Same', 'Late'])
  vi.useRealTimers()
})

test('the same write, sent again while it is on its way, is sent once', async () => {
  expect(await Promise.all([save('New'), save('New')])).toEqual(['New', 'New'])
  expect(portal.notes).toEqual(['Same', 'New'])
})

test('a write that was refused or answered can be sent again', async () => {
  troubles = ['refused']
  await expect(save('New')).rejects.toThrow('No')
  await save('New')
  await save('New')
  expect(portal.notes).toEqual(['Same', 'New', 'New'])
})

test('a step that is refused as already done counts as done', async () => {
  let isDone = false
  const write = () => Promise.reject(new Error('Already done'))
  const find = async () => isDone || undefined
  const approve = () => sendOnce('step', { content: null, write, find, isStep: true })
  await expect(approve()).rejects.toThrow('Already done')
  isDone = true
  expect(await approve()).toBe(true)
})
