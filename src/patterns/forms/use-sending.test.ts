import { defineStore } from 'pinia'
import { expect, test } from 'vitest'
import { Failure } from '@/core/failure'
import { useNetworkStore } from '@/core/offline/network'
import { sendQuery } from '@/core/offline/send-query'
import { useAuthStore } from '@/core/session/auth'
import { provideStores } from '@/core/store/actions'
import { toasts } from '@/core/windows/toast'
import { useSending } from './use-sending'

const useNotes = defineStore('notes', {
  actions: { save: (text: string) => Promise.resolve(text) },
})
provideStores({ notes: async () => useNotes })

test('a second tap sends nothing, and a refusal is shown', async () => {
  const { isSending, send } = useSending()
  let refuse = () => {}
  const first = send(
    () => new Promise((_, reject) => (refuse = () => reject(new Failure()))),
    'Увы',
  )
  expect(await send(() => Promise.reject(new Failure('never called')))).toBeUndefined()
  expect([isSending.value, toasts.length]).toEqual([true, 0])
  refuse()
  expect(await first).toBeUndefined()
  expect([isSending.value, toasts.pop()?.message]).toEqual([false, 'Увы'])
  expect(await send(() => sendQuery('set', useNotes().save, 'а'))).toBe('sent')
})

test('a write without a network is queued and is no failure', async () => {
  useAuthStore().$patch({ token: 'secret', userId: 7 })
  useNetworkStore().setStatus(false)
  const { send } = useSending()
  expect(await send(() => sendQuery('set', useNotes().save, 'а'))).toBe('queued')
})
