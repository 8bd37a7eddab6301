import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope, nextTick, ref, type MaybeRefOrGetter } from 'vue'
import { draftNow, returnDraft } from '@/core/drafts/drafts'
import { Failure } from '@/core/failure'
import { OfflineError } from '@/core/offline/offline-error'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { t } from '@/core/texts'
import { modalsStack } from '@/core/windows/stack'
import { toasts } from '@/core/windows/toast'
import { useForm } from './use-form'

const open = <Fields>(
  name: MaybeRefOrGetter<string>,
  empty: () => Fields,
  refetch?: () => Promise<unknown>,
) => effectScope().run(() => useForm(name, empty, { refetch }))!

beforeEach(() => {
  usePlatformStore().baseUrl = 'https://portal.example'
  useAuthStore().$patch({ token: 'secret', userId: 1 })
})

test('a sent form deletes its draft, a refused one keeps it, also while another form asks the user something', async () => {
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
  expect(await comment.send(() => Promise.reject(new Failure('No')))).toBeUndefined()
  expect([draftNow('comment/1'), comment.isSent]).toEqual([{ text: 'Thanks' }, false])
  expect(await comment.send(async () => {})).toBe('sent')
  expect([draftNow('comment/1'), comment.fields.text]).toEqual([undefined, 'Thanks'])
})

test('a form is sent once at a time; after sending or discarding it counts as unchanged', async () => {
  const form = open('note/1', () => ({ text: '' }))
  form.fields.text = 'Thanks'
  let settle = () => {}
  const sent = form.send(() => new Promise<void>((resolve) => (settle = resolve)))
  expect(await form.send(async () => {})).toBeUndefined()
  expect([form.isSending, form.isChanged]).toEqual([true, true])
  settle()
  await sent
  expect([form.isSending, form.isChanged]).toEqual([false, false])

  form.fields.text = 'Thanks a lot'
  await nextTick()
  expect(form.isChanged).toBe(true)
  form.giveUp()
  expect([form.isChanged, form.fields.text]).toEqual([false, 'Thanks a lot'])
})

test('a queued form that the portal refuses returns to its draft', async () => {
  const form = open('note/2', () => '')
  form.fields = 'Thanks'
  const outcome = await form.send(() => Promise.reject(new OfflineError('Later', true)))
  expect([outcome, form.isChanged, draftNow('note/2')]).toEqual(['queued', false, undefined])
  returnDraft('note/2', 'Thanks')
  expect([form.isChanged, draftNow('note/2')]).toEqual([true, 'Thanks'])
})

test('a form that turns to the next question while it is sent keeps the draft of that question', async () => {
  const question = ref(1)
  const name = () => `question/${question.value}`
  const form = open(name, () => '')
  form.fields = 'Red'
  await nextTick()
  let settle = () => {}
  const sent = form.send(() => new Promise<void>((resolve) => (settle = resolve)))
  question.value = 2
  expect(form.isBusy).toBe(false)
  form.fields = 'Round'
  expect([draftNow('question/1'), draftNow('question/2')]).toEqual(['Red', 'Round'])
  settle()
  await sent
  expect([draftNow('question/1'), draftNow('question/2')]).toEqual([undefined, 'Round'])

  await form.send(async () => {
    question.value = 1
    throw new OfflineError('Later', true)
  })
  expect(form.isSent).toBe(false)

  const changed = open(
    name,
    () => '',
    async () => void (question.value = 3),
  )
  expect(await changed.send(async () => {})).toBeUndefined()
})

test.each([
  ['sent', true, undefined, ''],
  ['refused', false, 'Thanks', 'Thanks'],
])('a form that is opened again while it is being sent is locked; then %s', async (...row) => {
  const [, isAccepted, draft, text] = row
  const name = `note/${isAccepted}`
  toasts.splice(0)
  const left = open(name, () => ({ text: '' }))
  left.fields.text = 'Thanks'
  let settle = () => {}
  const sent = left.send(
    () =>
      new Promise<void>(
        (take, refuse) => (settle = isAccepted ? take : () => refuse(new Failure('No'))),
      ),
  )
  expect(draftNow(name)).toEqual({ text: 'Thanks' })
  const reload = vi.fn(async () => {})
  const again = open(name, () => ({ text: '' }), reload)
  expect(await again.send(async () => {})).toBeUndefined()
  expect([again.fields.text, again.isSending]).toEqual(['Thanks', true])
  settle()
  await sent
  await vi.waitFor(() => expect(again.isSending).toBe(false))
  // What it shows may have been read before.
  expect(reload).toHaveBeenCalledTimes(isAccepted ? 1 : 0)
  expect([(draftNow(name) as { text: string } | undefined)?.text, again.fields.text]).toEqual([
    draft,
    text,
  ])
  expect(toasts.some(({ message }) => message === t('message.bar.sent'))).toBe(isAccepted)
})

test('a form without a draft isn’t locked or emptied by another one', async () => {
  const [one, other] = [open('', () => ({ text: '' })), open('', () => ({ text: '' }))]
  let settle = () => {}
  const sent = one.send(() => new Promise<void>((resolve) => (settle = resolve)))
  const later = open('', () => ({ text: '' }))
  later.fields.text = other.fields.text = 'Thanks'
  expect([later.isSending, other.isSending]).toEqual([false, false])
  settle()
  await sent
  expect([later.fields.text, other.fields.text]).toEqual(['Thanks', 'Thanks'])
})
