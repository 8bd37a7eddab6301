import { expect, test } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { draftNow } from '@/core/drafts/drafts'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { modalsStack } from '@/core/windows/stack'
import { useForm } from './use-form'

const open = <Fields>(name: string, empty: () => Fields, reread?: () => Promise<unknown>) =>
  effectScope().run(() => useForm(name, empty, { reread }))!

test('what the portal has taken isn’t kept, what it refuses is; another form’s question holds up nobody', async () => {
  usePlatformStore().baseUrl = 'https://portal.example'
  useAuthStore().$patch({ token: 'secret', userId: 1 })
  const title = ref('Lamp')
  const changed = open('report/1', () => title.value)
  changed.fields = 'Lamps'
  await nextTick()
  title.value = 'A lamp'
  await nextTick()
  await nextTick()
  expect(modalsStack).toHaveLength(1)

  const comment = open(
    'comment/1',
    () => ({ text: '' }),
    async () => {},
  )
  comment.fields.text = 'Thanks'
  expect(await comment.send(() => Promise.reject(new Error('No')))).toBeUndefined()
  expect([draftNow('comment/1'), comment.isSent]).toEqual([{ text: 'Thanks' }, false])
  expect(await comment.send(async () => {})).toBe('sent')
  expect([draftNow('comment/1'), comment.fields.text]).toEqual([undefined, 'Thanks'])
})
