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
    'the portal’s message',
    refused(403, { message: 'Только <b>отдел</b><br>«<img src>»' }),
    ['Только отдел «&lt;img src&gt;»'],
  ],
  ['a refusal without a message', refused(404, '<html>'), ['Не вышло']],
  ['a portal that is down', refused(502, { message: 'bad gateway' }), ['Не вышло']],
  ['a missing answer', new RequestError('Network Error'), ['Не вышло']],
  ['a missing network', new OfflineError('Нет сети', false), ['Нет сети']],
  ['nothing for a cancelled request', new CanceledError(''), []],
  [
    'a reload for code of an older release',
    new ChunkLoadError(),
    [expect.stringContaining('Обновите приложение')],
  ],
])('showError shows %s', (_, error, messages) => {
  showError(error, 'Не вышло')
  expect(toasts.map(({ message }) => message)).toEqual(messages)
})

test('400 and 500 are shown in a window', () => {
  showError(refused(400, { message: 'Так нельзя' }))
  showError(refused(500, {}))
  expect(toasts).toEqual([])
  expect(modalsStack.splice(0).map(({ content }) => content)).toMatchObject([
    { html: 'Так нельзя' },
    { html: expect.stringContaining('техподдержку') },
  ])
})

test('showReason shows the portal’s message and nothing without one', () => {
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

test('a bug in a store is reported to the console once, even if its caller ignores errors', async () => {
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
