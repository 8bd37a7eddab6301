import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { toasts } from '@/core/windows/toast'
import { copyText } from './clipboard'

const refuse = () => Promise.reject(new DOMException('Not allowed', 'NotAllowedError'))

beforeEach(() => void toasts.splice(0))
afterEach(() => void vi.unstubAllGlobals())

it.each([
  { name: 'the clipboard takes it', write: async () => {}, command: false, shown: 'Скопировано' },
  { name: 'only the old way works', write: refuse, command: true, shown: 'Скопировано' },
  { name: 'neither works', write: refuse, command: false, shown: 'Не удалось скопировать' },
])('tells how copying went when $name', async ({ write, command, shown }) => {
  vi.stubGlobal('navigator', { clipboard: { writeText: write } })
  document.execCommand = () => command
  expect(await copyText('Привет')).toBe(shown === 'Скопировано')
  expect(toasts.map(({ message }) => message)).toEqual([expect.stringContaining(shown)])
  expect(document.querySelector('textarea')).toBeNull()
})
