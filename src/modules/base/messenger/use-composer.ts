import { computed, onScopeDispose, toRef, watch } from 'vue'
import { debounce } from '@/core/debounce'
import { tellFailure, tellReason } from '@/core/messages/tell-failure'
import { isQueued } from '@/core/offline/offline-error'
import { sendQuery } from '@/core/offline/send-query'
import { olderAnswers } from '@/core/portal/in-flight'
import { useAuthStore } from '@/core/session/auth'
import type { FileItem } from '@/ui/files/file'
import { cleanHtmlString, isSame, type MessengerChat, type MessengerMessage } from './chat'
import { useMessengerStore } from './store'

interface Content {
  text: string
  files: readonly FileItem[]
}

/** Messages go out one after the other: they arrive in the order in which they were written. */
let turn: Promise<unknown> = Promise.resolve()

/**
 * What is being written in a chat: a new message, whose draft the portal keeps, or a change to an older
 * one. Both are there again when the chat is opened the next time.
 */
export function useComposer(chat: () => MessengerChat, isLoaded: () => boolean) {
  const messenger = useMessengerStore()
  const auth = useAuthStore()
  const field = messenger.fieldOf(chat().id)
  const text = toRef(field, 'text')
  const files = toRef(field, 'files')
  const editing = computed(() => messenger.editingMessages[String(chat().id)])

  const content = (now: Content = { text: text.value, files: files.value }) =>
    JSON.stringify([now.text, now.files.map(({ id }) => id)])
  function write(now: Content) {
    text.value = now.text
    files.value = [...now.files]
  }

  function takeDraft() {
    const isBusy = field.isSaving || field.sending > 0 || field.isOlderComing()
    // Whoever has begun to write meanwhile goes on.
    if (isBusy || content(field.begun) !== field.saved) return
    const { message } = chat()
    const draft = message?.draft ? message : { text: '', files: [] }
    if (field.begun) field.begun = draft
    else write(draft)
    field.saved = content(draft)
  }
  if (field.saved === undefined) {
    field.saved = content()
    takeDraft()
  }
  watch(isLoaded, takeDraft)
  watch(
    editing,
    (message) => {
      if (message) {
        field.begun ??= { text: text.value, files: files.value }
        write(message)
      } else if (field.begun) {
        write(field.begun)
        field.begun = undefined
      }
    },
    { immediate: true, flush: 'sync' },
  )

  const save = debounce(async () => {
    const now = content()
    const mustWait = field.isSaving || field.sending > 0 || Boolean(editing.value)
    if (mustWait || now === field.saved || !auth.isSignedIn) return
    field.isSaving = true
    const draft = { chatId: chat().id, text: text.value, files: files.value }
    // What couldn't be saved goes along with the next change.
    const isDone = await messenger.saveDraft(draft).then(
      () => true,
      () => false,
    )
    field.isSaving = false
    field.isOlderComing = olderAnswers()
    if (isDone) field.saved = now
    if (content() !== now) save()
  }, 500)
  watch([text, files], () => save())
  onScopeDispose(() => void save.flush())

  async function send(): Promise<void> {
    const message = { text: cleanHtmlString(text.value), files: files.value }
    const { id: chatId } = chat()
    const edited = editing.value
    if (edited) messenger.deleteEditingMessage(chatId)
    else write({ text: '', files: [] })
    const outgoing = edited ? undefined : messenger.addOutgoing({ chatId, ...message })
    field.sending += 1
    turn = turn.then(() =>
      outgoing
        ? sendQuery('set', messenger.sendMessage, outgoing).catch(tellReason)
        : edit(edited!, message),
    )
    await turn
    field.sending -= 1
    // The draft of what has been sent is still there.
    save()
  }

  /** Shows the change at once; one that is refused goes back into the field. */
  async function edit({ id }: MessengerMessage, change: { text: string; files: FileItem[] }) {
    const { id: chatId } = chat()
    const before = messenger.pages[String(chatId)]?.items.find((item) => isSame(item.id, id))
    messenger.changeMessage(chatId, { id, ...change })
    try {
      await sendQuery('set', messenger.editMessage, { chatId, id, ...change })
    } catch (error) {
      tellFailure(error)
      if (isQueued(error) || !before) return
      messenger.changeMessage(chatId, before)
      if (!text.value) messenger.setEditingMessage(chatId, { ...before, ...change })
    }
  }

  return { text, files, editing, send, cancelEdit: () => messenger.deleteEditingMessage(chat().id) }
}
