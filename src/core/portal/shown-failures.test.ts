import { nextTick } from 'vue'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { answerWith } from '@/test-portal'
import { showError, showLoadError } from '@/core/portal/show-error'
import { toasts } from '@/core/windows/toast'
import { modalsStack, type ModalStackItem } from '@/core/windows/stack'
import { setApiError } from './api-error'
import { connectPortalClient } from './connect'
import { portalHttpClient } from './http'
import { usePlatformStore } from './platform'

connectPortalClient()

beforeEach(() => {
  vi.useFakeTimers()
  usePlatformStore().baseUrl = 'https://portal.example'
  answerWith({
    'GET /down': { status: 500 },
    'GET /refused': { status: 403 },
    'POST /down': { status: 500 },
    'POST /refused': { status: 403 },
    'GET /gone': { status: 404 },
    'POST /gone': { status: 404 },
  })
})
afterEach(() => {
  vi.useRealTimers()
  setApiError(null)
  toasts.splice(0)
  modalsStack.splice(0)
})

const load = (path: string, errorPage: boolean) =>
  portalHttpClient.get(path).catch((error) => showLoadError(error, { errorPage }))
const act = (path: string) => portalHttpClient.post(path).catch((error) => showError(error))

/** How many toasts and windows the user sees. */
async function countNotices(): Promise<number> {
  await vi.advanceTimersByTimeAsync(500)
  await nextTick()
  const isOpen = ({ props }: ModalStackItem) => props.open
  modalsStack.filter((notice) => !isOpen(notice)).forEach(({ listeners }) => listeners.closed(null))
  return toasts.length + modalsStack.filter(isOpen).length
}

test.each(['/down', '/refused'])(
  'an error page replaces the notices of other failed reads: %s',
  async (path) => {
    await load(path, false)
    expect(await countNotices(), 'without an error page').toBe(1)
    await load(path, true)
    expect(await countNotices(), 'the error page dismisses the toast').toBe(0)
    await load(path, false)
    expect(await countNotices()).toBe(0)
    await act(path)
    expect(await countNotices(), 'a failed write').toBe(1)
  },
)

test('the error page of a deleted record dismisses the notice of a like for it', async () => {
  await act('/gone')
  expect(await countNotices()).toBe(1)
  await load('/gone', true)
  expect(await countNotices()).toBe(0)
})
