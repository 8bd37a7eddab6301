import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { toasts } from '@/core/windows/toast'
import { copyText } from './clipboard'

const refuse = () => Promise.reject(new DOMException('Not allowed', 'NotAllowedError'))

beforeEach(() => void toasts.splice(0))
afterEach(() => void vi.unstubAllGlobals())

it.each([
  { name: 'the clipboard takes it', write: async () => {}, command: false, told: 'Скопировано' },
  { name: 'only the old way works', write: refuse, command: true, told: 'Скопировано' },
  { name: 'neither works', write: refuse, command: false, told: 'Не удалось скопировать' },
])('tells how copying went when $name', async ({ write, command, told }) => {
  vi.stubGlobal('navigator', { clipboard: { writeText: write } })
  document.execCommand = () => command
  expect(await copyText('Привет')).toBe(told === 'Скопировано')
  expect(toasts.map(({ message }) => message)).toEqual([expect.stringContaining(told)])
  expect(document.querySelector('textarea')).toBeNull()
})
