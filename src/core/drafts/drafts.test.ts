import { effectScope, nextTick, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { restartApp } from '@/test-setup'
import { usePlatformStore } from '@/core/portal/platform'
import { useAuthStore } from '@/core/session/auth'
import { modalsStack } from '@/core/windows/stack'
import { dropGuestDrafts, dropOldDrafts, keepDraft, saveDrafts } from './drafts'
import { useDraft } from './use-draft'

const empty = () => ({ text: '', files: [] as string[] })

function signIn(userId: number, name = 'a.example') {
  useAuthStore().$patch({ token: 'secret', userId })
  usePlatformStore().name = name
}

const open = (name = 'task/3') => effectScope().run(() => useDraft(name, empty))!

/** The phone ends the app while the user is typing. */
function killApp() {
  dispatchEvent(new Event('pagehide'))
  restartApp()
}

test('a draft is there again after a restart, for this user on this portal only', () => {
  signIn(7)
  open().draft.value.text = 'Half a sen'
  killApp()
  signIn(8)
  expect(open().draft.value.text).toBe('')
  signIn(7, 'b.example')
  expect(open().draft.value.text).toBe('')
  signIn(7)
  expect(open('task/4').isRestored.value).toBe(false)
  expect(open().draft.value).toEqual({ text: 'Half a sen', files: [] })
  expect(open().isRestored.value).toBe(true)
})

test('a change while the app is hidden is stored at once', async () => {
  signIn(7)
  const { draft } = open()
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  draft.value.files.push('photo')
  await nextTick()
  hidden.mockRestore()
  restartApp()
  signIn(7)
  expect(open().draft.value.files).toEqual(['photo'])
})

test('the end of a session empties the fields, and the draft stays', () => {
  signIn(7)
  const { draft, discard } = open()
  draft.value.text = 'Half a sen'
  saveDrafts()
  useAuthStore().$reset()
  draft.value.text = ''
  discard()
  killApp()
  signIn(7)
  expect(open().draft.value.text).toBe('Half a sen')
})

test('a discarded or emptied draft is deleted', () => {
  signIn(7)
  const sent = open()
  sent.draft.value.text = 'Sent'
  killApp()
  signIn(7)
  const again = open()
  again.discard()
  expect(again.draft.value.text).toBe('')
  const emptied = open('task/4')
  emptied.draft.value.text = 'No'
  killApp()
  signIn(7)
  open('task/4').draft.value.text = ''
  killApp()
  expect(Object.keys(localStorage).filter((key) => key.includes('drafts'))).toEqual([])
})

test('a field that was cleared stays cleared', () => {
  signIn(7)
  const open = () =>
    effectScope().run(() => useDraft('post/4', (): { category?: number } => ({ category: 5 })))!
  open().draft.value.category = undefined
  killApp()
  signIn(7)
  expect(open().draft.value.category).toBeUndefined()
})

const edit = (record: { title: string; text: string }) => {
  signIn(7)
  return effectScope().run(() => useDraft('post/3', () => ({ ...record })))!
}
/** Answers the question which version to keep; without an answer the window is closed. False if there was none. */
async function answerQuestion(takesNewer?: boolean): Promise<boolean> {
  await new Promise((resolve) => setTimeout(resolve))
  const question = modalsStack.pop()
  question?.listeners.closed(takesNewer)
  await nextTick()
  return question !== undefined
}

test('a draft keeps changes that were made elsewhere', async () => {
  edit({ title: 'Lamp', text: 'Short' }).draft.value.title = 'Lamps'
  killApp()
  // Without a network the editor shows the draft as the record.
  edit({ title: 'Lamps', text: 'Short' }).draft.value.title = 'Lamps!'
  killApp()
  const again = edit({ title: 'Lamp', text: 'Two hours of work' })
  expect(again.draft.value).toEqual({ title: 'Lamps!', text: 'Two hours of work' })
  expect(await answerQuestion()).toBe(false)
})

test('if both have changed the same field, the user is asked once which version to keep', async () => {
  edit({ title: 'Lamp', text: 'Short' }).draft.value.title = 'Lamps'
  const newer = { title: 'A lamp', text: 'Long' }
  const reopen = (record = newer) => {
    killApp()
    return edit(record)
  }
  reopen()
  expect(await answerQuestion()).toBe(true)
  expect(reopen().draft.value).toEqual({ title: 'Lamps', text: 'Long' })
  expect(await answerQuestion(false)).toBe(true)
  expect(reopen().draft.value.title).toBe('Lamps')
  expect(await answerQuestion()).toBe(false)
  const last = reopen({ title: 'The lamp', text: 'Long' })
  expect(await answerQuestion(true)).toBe(true)
  expect(last.draft.value.title).toBe('The lamp')
  expect(reopen().isRestored.value).toBe(false)
})

test('a record that changes while its form is open', async () => {
  signIn(8)
  const record = ref({ title: 'Lamp', text: 'Short' })
  const form = effectScope().run(() => useDraft('post/3', () => ({ ...record.value })))!
  const held = form.draft.value
  record.value = { title: 'Lamp', text: 'Long' }
  await nextTick()
  expect(held).toEqual(record.value)
  expect(form.isChanged.value).toBe(false)
  held.title = 'Lamps'
  await nextTick()
  expect(form.isChanged.value).toBe(true)

  // The portal answers with the user's own words, written differently.
  form.isSent.value = true
  record.value = { title: 'LAMPS', text: 'Long' }
  expect(await answerQuestion()).toBe(false)
  expect(held.title).toBe('Lamps')
  form.isSent.value = false
  expect(await answerQuestion()).toBe(true)
  // Without an answer the question comes back before the form is sent.
  const mayGo = form.mergeNewest()
  expect(await answerQuestion(true)).toBe(true)
  expect([await mayGo, held.title]).toEqual([false, 'LAMPS'])
})

test('a field that changes to another record shows that one’s draft', async () => {
  signIn(7)
  const chat = ref('chat/1')
  const scope = effectScope()
  const { draft } = scope.run(() => useDraft(chat, () => ''))!
  draft.value = 'To Anna'
  chat.value = 'chat/2'
  expect(draft.value).toBe('')
  draft.value = 'To Boris'
  await nextTick()
  chat.value = 'chat/1'
  expect(draft.value).toBe('To Anna')
  scope.stop()
  keepDraft('chat/2', 'Refused')
  chat.value = 'chat/2'
  expect(effectScope().run(() => useDraft('chat/2', () => ''))!.draft.value).toBe('Refused')
})

test('a guest’s draft is deleted at the next sign-in', () => {
  open('letter').draft.value.text = 'I can’t get in'
  killApp()
  expect(open('letter').draft.value.text).toBe('I can’t get in')
  dropGuestDrafts()
  expect(open('letter').isRestored.value).toBe(false)
})

test.each([
  ['a draft is deleted after 90 days', Date.now() - 91 * 864e5, false],
  ['a draft with an impossible date stays', 0, true],
])('%s', (_, time, stays) => {
  signIn(7)
  keepDraft('task/3', { text: 'Old' })
  const [key] = Object.keys(localStorage).filter((key) => key.includes('drafts'))
  const old = JSON.parse(localStorage.getItem(key!)!)
  localStorage.setItem(key!, JSON.stringify({ ...old, time }))
  dropOldDrafts()
  expect(open().isRestored.value).toBe(stays)
})
