import { beforeEach, expect, test } from 'vitest'
import { connectPortalClient } from '@/core/portal/connect'
import { usePlatformStore } from '@/core/portal/platform'
import { answerWith } from '@/test-portal'
import { notices, useNotificationsStore } from './store'

connectPortalClient()
beforeEach(() => usePlatformStore().$patch({ baseUrl: 'https://portal.example' }))

test('an older answer doesn’t mark a read notification as new', async () => {
  const store = useNotificationsStore()
  const late: (() => void)[] = []
  const old = { items: [{ id: 1, status: 'sent' }], pagination: { totalRecords: 1 } }
  answerWith({
    'GET /api/v1/notice': () => new Promise((go) => late.push(() => go({ data: old }))),
    'GET /api/v1/notice/read/1': {},
  })
  notices.put({ id: 1, status: 'sent' })
  store.counterNewNotifications = 1
  const loads = [store.getNotifications(), store.getNewNotifications()]
  await store.getReadNotifications(1)
  for (const answer of late) answer()
  await Promise.all(loads)
  expect([notices.get(1)!.status, store.counterNewNotifications]).toEqual(['viewed', 0])
})
