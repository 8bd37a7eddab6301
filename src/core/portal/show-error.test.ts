import { defineStore } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { OfflineError } from '@/core/offline/offline-error'
import { CanceledError, RequestError, type PortalResponse } from '@/core/portal/http'
import { ChunkLoadError } from '@/core/reload'
import { pinia } from '@/core/store/pinia'
import { modalsStack } from '@/core/windows/stack'
import { toasts } from '@/core/windows/toast'
import { showError, showReason } from './show-error'

const refused = (status: number, data: unknown) =>
  new RequestError('', undefined, { status, data } as PortalResponse)

beforeEach(() => toasts.splice(0))

test.each([
  [
    'the portal’s reason',
    refused(403, { message: 'Только <b>отдел</b>' }),
    ['Только &lt;b&gt;отдел&lt;/b&gt;'],
  ],
  ['our words without one', refused(404, '<html>'), ['Не вышло']],
  ['our words for a portal that is down', refused(502, { message: 'bad gateway' }), ['Не вышло']],
  ['our words without an answer', new RequestError('Network Error'), ['Не вышло']],
  ['that there is no network', new OfflineError('Нет сети', false), ['Нет сети']],
  ['nothing of what was cancelled', new CanceledError(''), []],
  [
    'how to get code that went with an older app',
    new ChunkLoadError(),
    [expect.stringContaining('Обновите приложение')],
  ],
])('a failure tells %s', (_, error, told) => {
  showError(error, 'Не вышло')
  expect(toasts.map(({ message }) => message)).toEqual(told)
})

test('what the portal refuses, and its own fault, wait for an answer', () => {
  showError(refused(400, { message: 'Так нельзя' }))
  showError(refused(500, {}))
  expect(toasts).toEqual([])
  expect(modalsStack.splice(0).map(({ content }) => content)).toMatchObject([
    { html: 'Так нельзя' },
    { html: expect.stringContaining('техподдержку') },
  ])
})

test('what shows by itself that it wasn’t sent is followed by the portal’s reason alone', () => {
  for (const [status, data] of [
    [500, { message: 'fault' }],
    [403, {}],
    [400, { message: 'Чат закрыт' }],
  ] as const) {
    showReason(refused(status, data))
  }
  showReason(new RequestError('Network Error'))
  expect(toasts.map(({ message }) => message)).toEqual(['Чат закрыт'])
})

test('a fault in a store shows in the console, once, though its caller needs no answer', async () => {
  const report = vi.fn()
  vi.stubGlobal('reportError', report)
  const fault = new TypeError()
  const useBroken = defineStore('broken', { actions: { load: () => Promise.reject(fault) } })
  await useBroken(pinia).load().catch(showError)
  await useBroken(pinia)
    .load()
    .catch(() => {})
  expect(report.mock.calls).toEqual([[fault]])
})
