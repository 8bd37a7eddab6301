import { expect, test } from 'vitest'
import { draftNow } from '@/core/drafts/drafts'
import { useNetworkStore } from '@/core/offline/network'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { localTable } from '@/core/store/local-table'
import { takeOverUnsent } from './take-over-unsent'

test('what an older version has kept goes out from the queue, once and in its person’s name', () => {
  usePlatformStore().baseUrl = 'https://portal.example'
  useAuthStore().$patch({ token: 'secret', userId: 1 })
  const words = { text: '<p>a</p>', files: [{ id: 9 }] }
  const messages = localTable('unsent.messages')
  messages.put('1@https://portal.example 5000-0.5', { ...words, chatId: 5, created: 5000 })
  messages.put('2@https://portal.example 5001-0.5', { ...words, chatId: 5, created: 5001 })
  const comment = { ...words, thread: 'lesson/lesson/7', isTried: true, after: 3 }
  localTable('unsent.comments').put('1@https://portal.example 6000-xyz', comment)
  const network = useNetworkStore()
  const queued = { action: 'comments/sendComment', query: { localId: '6000-xyz', files: [9] } }
  const owner = { user: '1', portal: 'https://portal.example' }
  network.pushRequest({ ...queued, ...owner, time: 6001, id: 'q' })

  takeOverUnsent()
  takeOverUnsent()
  network.readRequests()
  const item = { model: 'lesson/lesson', id: '7' }
  expect(network.storedRequests).toMatchObject([
    { lane: 'chat/5', query: { ...words, chatId: 5 }, ...owner, isRefused: false },
    { lane: 'comments/lesson/lesson/7', query: { ...words, item }, ...owner, isRefused: false },
  ])
  expect(messages.all()).toHaveLength(1)
  expect(draftNow('sent/6000-xyz')).toMatchObject({ words: JSON.stringify(words), before: [3] })
})
